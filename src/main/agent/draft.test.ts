import { expect, test } from "vitest";
import type { ProjectKind } from "../../shared/types/project.ts";
import { newProject } from "../services/projects/newProject.ts";
import { cleanDraftText } from "./draft.ts";
import { chapterOf } from "./testBed.ts";

test.each<[title: string, kind: ProjectKind, reply: string, text: string]>([
  [
    "opener, title line, sign-offs",
    "novel",
    "好的：\n第十二章 觉醒\n正文\n---\n希望你喜欢",
    "正文",
  ],
  [
    "small talk about the task",
    "novel",
    "根据你的要求，我写了这一章。\n正文\n如果你想调整节奏，请告诉我。",
    "正文",
  ],
  [
    "a story that begins and ends like small talk",
    "novel",
    "这是父亲留下的最后一句话：\n正文\n希望，像灯一样灭了又亮。",
    "这是父亲留下的最后一句话：\n正文\n希望，像灯一样灭了又亮。",
  ],
  ["another genre's title line", "short_drama", "第3章 觉醒\n正文", "第3章 觉醒\n正文"],
  ["its own title line", "short_drama", "第3集 觉醒\n正文", "正文"],
  [
    "a title line that runs on is text",
    "novel",
    `第一章${"字".repeat(31)}`,
    `第一章${"字".repeat(31)}`,
  ],
  ["a heading behind a greeting", "novel", "以下是正文\n\n# **第 7 章 觉醒**\n\n正文", "正文"],
  ["a number beyond the hundredth", "novel", "第一百零一章 灯灭\n正文", "正文"],
  ["the title alone", "novel", "## 标题a\n正文", "正文"],
  ["the title in its marks", "novel", "**《标题a》**\n正文", "正文"],
  ["number and title in their marks", "novel", "《第7章 觉醒》\n正文", "正文"],
  ["a labelled title", "novel", "章节标题：标题a\n正文", "正文"],
  ["a sentence with the title", "novel", "标题a，他念了一遍。\n正文", "标题a，他念了一遍。\n正文"],
  ["a sentence about a chapter", "novel", "第三章里，他死了。\n正文", "第三章里，他死了。\n正文"],
  [
    "marks that only Markdown reads",
    "short_drama",
    "## 场1-1 渡口\n**阿渡**（低声）：走。",
    "场1-1 渡口\n阿渡（低声）：走。",
  ],
  ["nothing but a title line", "novel", "第一章 觉醒", "第一章 觉醒"],
  ["nothing at all", "novel", " ", "标题a"],
])("cleans a draft: %s", (_, kind, reply, text) => {
  const project = newProject({ kind, title: "", premise: "", target: {} });
  expect(cleanDraftText(reply, project, chapterOf("a"))).toBe(text);
});

test("what a redraft tells of itself goes, but no notes of its story", () => {
  const project = newProject({ kind: "novel", title: "", premise: "", target: {} });
  const reply = "好的，我已根据审校意见重写了全文。\n正文\n\n正文\n\n修复说明：\n1. 加快";
  expect(cleanDraftText(reply, project, chapterOf("a"), "初稿")).toBe("正文\n\n正文");
  const notes = "正文\n\n修复说明：\n灯已亮。\n\n说明：\n塔已停用。\n\n【注：灯是他点的。】";
  expect(cleanDraftText(notes, project, chapterOf("a"), "初稿")).toBe(notes);
});
