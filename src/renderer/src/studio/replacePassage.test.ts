import { expect, test } from "vitest";
import { replacePassage } from "./replacePassage.ts";

const CHAPTER = "雨停了。\n\n他没有回头。\n\n灯灭了。";
const passage = (text: string) => ({ place: "passage", text });

test.each([
  ["its source", ["他没有回头。\n"], passage("雨停了。\n\n他走了。\n\n灯灭了。")],
  [
    "itself as it was put there last",
    ["他回头了。", "灯灭了。"],
    passage("雨停了。\n\n他没有回头。\n\n他走了。"),
  ],
  [
    "its source, of which it was only a part",
    ["他没有回头。\n\n灯灭了。", "他没有回头。"],
    passage("雨停了。\n\n他走了。"),
  ],
  ["nothing that the chapter has", ["船来了。"], null],
  ["the whole chapter", [`${CHAPTER}\n`], { place: "whole", text: " 他走了。\n" }],
  ["what stands there twice", ["了。"], { place: "unclear" }],
  ["nothing known", ["", " "], null],
])("a polished text takes the place of %s", (_, known, expected) => {
  // As another system has stored it.
  expect(replacePassage(CHAPTER.replaceAll("\n", "\r\n"), known, " 他走了。\n")).toEqual(expected);
});
