import { expect, test } from "vitest";
import { joinParts } from "./joinParts.ts";

const BEFORE = "场 1 · 灯塔 · 夜\n沈砚：谁写的？\n老周：灯该添";

test.each([
  ["goes on", "油了。\n（灯灭）", "油了。\n（灯灭）"],
  ["begins the line again", "老周：灯该添油了。", "油了。"],
  ["greets", "好的，我继续写。\n\n油了。", "油了。"],
  ["says that it goes on", "好的，继续：\n油了。", "油了。"],
  ["says so in many words", "好的，从刚才中断处接着写：\n油了。", "油了。"],
  ["says so on the same line", "好的，接着上文继续：油了。", "油了。"],
  ["tells that somebody goes on", "他接着说：\n油了。", "他接着说：\n油了。"],
  ["names what came before", "（接上文）\n油了。", "油了。"],
  ["opens a fence", "```\n油了。\n```", "油了。"],
  ["says only that it is done", "以上就是全部内容，如需调整请告诉我。", ""],
  ["says nothing", " ", ""],
])("a model that %s", (_, next, added) => {
  expect(joinParts(BEFORE, next, "")).toBe(BEFORE + added);
});

test("a new line stays one, and a reply that begins anew takes the place of its part", () => {
  expect(joinParts("沈砚：走。", "老周：不。", "")).toBe("沈砚：走。\n老周：不。");
  expect(joinParts("雨停了。", "他没有回头。", "")).toBe("雨停了。他没有回头。");
  expect(joinParts("雨停了。\n", "灯灭了。\n", "")).toBe("雨停了。\n灯灭了。\n");
  expect(joinParts(BEFORE, `${BEFORE}油了。`, "")).toBe(`${BEFORE}油了。`);
});

test("a mark of the form that was asked for is no small talk", () => {
  expect(joinParts("问题清单：无", "\n【修正稿】\n场 1", "【修正稿】")).toBe(
    "问题清单：无\n【修正稿】\n场 1",
  );
});
