import { expect, test } from "vitest";
import {
  clearTexts,
  editResult,
  takeClearedBack,
  takeEarlier,
  takeReply,
  usePolishWork,
} from "./polishWork.ts";

const reply = (text: string, sessionId: string) => ({ text, sessionId, cutOff: false });
const texts = () => {
  const { result, earlier } = usePolishWork.getState();
  return [result.text, ...earlier.map(({ text }) => text)];
};

test.each([
  ["灯灭了。", "雨停了。"],
  ["第七章 觉醒\n灯灭了。", "第七章 觉醒\n雨停了。"],
])("a heading comes back only where the source has one: %j", (source, result) => {
  usePolishWork.setState({ asked: source });
  takeReply(reply("# 第七章 觉醒\n雨停了。", source));
  expect(texts()).toEqual([result]);
});

test("a reply is taken once, and never over a result that was worked on", () => {
  takeReply(reply("初稿", "s1"));
  takeReply(reply("再稿", "s2"));
  expect(texts()).toEqual(["再稿"]);
  editResult("再稿，改过");
  // The page comes back, or a later run has failed.
  takeReply(reply("再稿", "s2"));
  expect(texts()).toEqual(["再稿，改过"]);
  takeReply(reply("三稿", "s3"));
  expect(texts()).toEqual(["三稿", "再稿，改过"]);
  editResult("三稿，改过");
  takeReply(reply("四稿", "s4"));
  expect(texts()).toEqual(["四稿", "三稿，改过", "再稿，改过"]);
  takeEarlier();
  expect(texts()).toEqual(["三稿，改过", "再稿，改过", "四稿"]);

  editResult("");
  clearTexts();
  expect(texts()).toEqual([""]);
  takeClearedBack();
  expect(texts()).toEqual(["", "三稿，改过", "再稿，改过", "四稿"]);
});
