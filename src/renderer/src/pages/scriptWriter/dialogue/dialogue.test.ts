import { expect, test } from "vitest";
import { cleanDialogueRewrite } from "./cleanDialogueRewrite.ts";
import { composeDialoguePrompt } from "./dialoguePrompt.ts";
import { applyDialogueRewrite, findPassage, withoutBlankEnds } from "./passage.ts";

test("the prompt names the chosen directions in their own order, without empty lines", () => {
  const asked = {
    text: "甲：走。\n\n乙：不。",
    context: null,
    options: ["rhythm", "subtext"],
  } as const;
  const prompt = composeDialoguePrompt({ ...asked, speakerHint: " " });
  expect(prompt.match(/^- .+?（/gm)).toEqual(["- 潜台词（", "- 节奏（"]);
  expect(prompt.split("【原文】\n")[0]).not.toMatch(/\n\n|说话人提示/);
  expect(composeDialoguePrompt({ ...asked, speakerHint: " 灯塔 " })).toContain(
    "\n【说话人提示】灯塔\n",
  );
});

test.each([
  ["“阿晚：你来了。”", "阿晚：你来了。"],
  ["【改写】甲：走。【改写结束】", "甲：走。"],
  ["“你来了。”\n“嗯。”", "“你来了。”\n“嗯。”"],
  [" \n", ""],
])("%j is cleaned to %j", (reply, rewrite) => {
  expect(cleanDialogueRewrite(reply)).toBe(rewrite);
});

const TEXT = "甲：嗯。\n乙：你也知道，灯灭了。\n甲：嗯。\n";
const rewritten = (passage: string, now: string) => {
  const start = TEXT.lastIndexOf(passage);
  const found = findPassage(TEXT, { start, end: start + passage.length }, now);
  return found && applyDialogueRewrite(now, found, "【改】\n");
};

test.each([
  ["untouched", "甲：嗯。", TEXT, "甲：嗯。\n乙：你也知道，灯灭了。\n【改】\n"],
  ["written before", "甲：嗯。", `夜。\n${TEXT}`, `夜。\n${TEXT.slice(0, 17)}【改】\n`],
  ["written behind", "乙：你也知道，灯灭了。", `${TEXT}完`, "甲：嗯。\n【改】\n甲：嗯。\n完"],
  ["worked on", "乙：你也知道，灯灭了。", TEXT.replace("灭", "熄"), "甲：嗯。\n【改】\n甲：嗯。\n"],
  ["in another text", "乙：你也知道，灯灭了。", "丙：乙：你也知道，灯灭了。？", "丙：【改】？"],
  ["taken out", "乙：你也知道，灯灭了。", TEXT.replace("乙：你也知道，灯灭了。", ""), null],
  ["all of it, in an episode", TEXT, "甲：一整集别的台词，比原来那一段长得多。\n", null],
])("a passage is found again: %s", (_, passage, now, expected) => {
  expect(rewritten(passage, now)).toBe(expected);
});

test("a rewrite leaves the blanks around its passage", () => {
  expect(withoutBlankEnds("甲\n乙：走。\n丙", { start: 1, end: 7 })).toEqual({ start: 2, end: 6 });
});
