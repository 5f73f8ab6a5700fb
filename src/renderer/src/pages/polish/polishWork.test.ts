import { expect, test } from "vitest";
import {
  changeSource,
  clearDesk,
  editResult,
  takeReply,
  usePolishWork,
  wayBackToDesk,
  wayBackToResult,
} from "./polishWork.ts";

const reply = (text: string, sessionId: string) => ({ text, source: "", sessionId, cutOff: false });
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
  wayBackToResult(usePolishWork.getState()).onTakeBack();
  expect(texts()).toEqual(["三稿，改过", "再稿，改过", "四稿"]);

  editResult("");
  clearDesk();
  expect(texts()).toEqual([""]);
  wayBackToDesk(usePolishWork.getState()).onTakeBack();
  expect(texts()).toEqual(["", "三稿，改过", "再稿，改过", "四稿"]);
});

test("what 清空 took away outlives the next texts, and the next 清空", () => {
  const desks = () => {
    const { source, result } = usePolishWork.getState();
    return [source, result.text];
  };
  // As earlier versions kept it.
  const result = { text: "初稿，改过", cutOff: false, made: "初稿", standsFor: [] };
  usePolishWork.setState({ cleared: { source: "原文", result, earlier: [] } });
  changeSource("新");
  takeReply(reply("新稿", "s5"));
  clearDesk();
  changeSource("又");
  wayBackToDesk(usePolishWork.getState()).onTakeBack();
  expect(desks()).toEqual(["新", "新稿"]);
  wayBackToDesk(usePolishWork.getState()).onTakeBack();
  expect(desks()).toEqual(["原文", "初稿，改过"]);
});
