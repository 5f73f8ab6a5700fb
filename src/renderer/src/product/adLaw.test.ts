import { expect, test } from "vitest";
import { findBannedWords, splitBannedSegments, summarizeBannedWords } from "./adLaw.ts";

test.each([
  ["最近最后最终最初", []],
  ["最新", ["最"]],
  ["第一次、第一集、第一节课", []],
  ["第一节", ["第一"]],
  ["全国第一名", []],
  ["行业第一", ["行业第一"]],
  ["全网最低价", ["全网最低"]],
  ["最完美", ["最", "完美"]],
  ["100％与100%", ["100%"]],
  ["百分百分百", ["百分百"]],
])("%s", (text, words) => {
  expect(findBannedWords(text).map(({ word }) => word)).toEqual(words);
  const pieces = splitBannedSegments(text).map((segment) => segment.text);
  expect(pieces.join("")).toBe(text);
  expect(pieces).not.toContain("");
});

test("the most frequent word comes first", () => {
  expect(summarizeBannedWords("完美，最好最好")).toEqual([
    { word: "最", count: 2, reason: "绝对化用语「最…」" },
    { word: "完美", count: 1, reason: "广告法高风险词" },
  ]);
});
