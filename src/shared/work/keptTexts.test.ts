import { expect, test } from "vitest";
import { fingerprint } from "../fingerprint.ts";
import type { Chapter } from "../types/project.ts";
import {
  replaceableText,
  withDraft,
  withFound,
  withKeptBack,
  withoutKept,
  withPatch,
  withPut,
  withTyped,
} from "./keptTexts.ts";
import { newChapter } from "./newChapter.ts";

const OWN =
  "守灯人推开窗，海雾涌进来。他听见第二声钟响，比昨夜早了半刻。桌上的名册翻到了父亲那一页。";
const DRAFTS = ["初稿", "再稿", "三稿", "四稿"].map(
  (name) => `${name}：${"祠堂的门开了。".repeat(9)}`,
);
const [FIRST = "", SECOND = ""] = DRAFTS;

const chapterWith = (content: string) =>
  newChapter({ id: "c", title: "第1章", order: 1, content, wordCount: content.length });
const type = (chapter: Chapter, text: string, over = chapter.content) =>
  withTyped(chapter, { chapterId: "c", text, over, volumeId: "v", title: "第1章" });
const draft = (chapter: Chapter, content: string, from = chapter.content) => ({
  ...chapter,
  ...withDraft(chapter, from, { content, wordCount: 1 }).patch,
});
const offered = ({ keptTexts }: Chapter) => keptTexts?.map(({ text, reason }) => [text, reason]);
const takeBack = (chapter: Chapter) => withKeptBack(chapter, chapter.keptTexts?.[0]?.id ?? "");

test("however many drafts come, the person's text comes first, and each can be had again", () => {
  let chapter = chapterWith(OWN);
  for (const text of DRAFTS) chapter = draft(chapter, text);
  const [, , third] = DRAFTS;
  expect(offered(chapter)?.map(([text]) => text)).toEqual([OWN, third, SECOND, FIRST]);

  const seen = [1, 2, 3, 4].map(() => {
    chapter = takeBack(chapter);
    return chapter.content;
  });
  expect(seen).toEqual([OWN, third, SECOND, FIRST]);
  // Who wrote a text is known after it was taken back, too.
  chapter = draft(chapter, "五稿");
  expect(offered(chapter)?.[0]).toEqual([OWN, "replaced"]);

  for (const { id } of chapter.keptTexts ?? []) chapter = withoutKept(chapter, id);
  expect(chapter).toMatchObject({ content: "五稿", keptTexts: undefined });
  expect(() => withKeptBack(chapter, "gone")).toThrow("已经不在了");
});

test("made texts that a person puts in never push out a typed one, and no run replaces them", () => {
  const correct = (chapter: Chapter, time: number) =>
    withPut(chapter, { chapterId: "c", text: `${FIRST}${time}`, isMade: true });
  const corrected = [1, 2, 3, 4, 5, 6].reduce(correct, chapterWith(OWN));
  expect(replaceableText(corrected, null)).toBe("");
  // Who made a text is known after it was taken back, too.
  for (const chapter of [corrected, correct(takeBack(takeBack(corrected)), 7)]) {
    expect(offered(chapter)?.[0]).toEqual([OWN, "replaced"]);
  }
});

test.each([
  ["白衣服", "黑衣服"],
  ["雨夜来客", "雨夜来客"],
])("the episode %s with the text of 白衣服 is %s with that of 黑衣服", (title, then) => {
  const chapter = { ...chapterWith("第5集 白衣服\n老周：谁？"), title };
  const content = "第5集 黑衣服\n阿渡：我。";
  const put = withPut(chapter, { chapterId: "c", text: content });
  const titles = [put, withPatch(chapter, { content }), takeBack(put)].map((each) => each.title);
  expect(titles).toEqual([then, then, title]);
});

test("projects on the disk know their drafts by the SHA-256 of the text", () => {
  const generated = "GtAVSIkaAEAXAZguOsSyV2WTfTiKMnnXxzl_Yktry34";
  const chapter = draft({ ...chapterWith("模型写的正文。"), generated }, SECOND);
  expect(chapter.keptTexts).toMatchObject([{ author: "model" }]);
  expect(draft(chapterWith(""), "模型写的正文。").generated).toBe(generated);
});

test("a beginning that a draft goes on from comes back as it was written", () => {
  const drafted = draft(draft(chapterWith(OWN), `${OWN}${FIRST}`), SECOND);
  expect(offered(drafted)?.[0]).toEqual([OWN, "replaced"]);
});

test("what an older version kept is offered, and the person's goes first from the next draft on", () => {
  const kept = { reason: "replaced", keptAt: "2026-12-26T01:00:00.000Z" } as const;
  const keptTexts: Chapter["keptTexts"] = [
    { ...kept, id: "a", text: FIRST, author: "model" },
    { ...kept, id: "b", text: OWN, author: "person" },
  ];
  const stored = { ...chapterWith(SECOND), summary: "摘要", keptTexts };
  stored.generated = fingerprint(SECOND);
  expect([takeBack(stored), takeBack(takeBack(stored))]).toMatchObject([
    { content: FIRST, summary: "摘要" },
    { content: OWN, summary: "摘要" },
  ]);
  expect(offered(draft(stored, "新稿"))?.map(([text]) => text)).toEqual([OWN, SECOND, FIRST]);
});

test("a text that another page rewrites is kept, one that it corrects isn't", () => {
  const corrected = withPatch(chapterWith(OWN), { content: `${OWN}完。`, status: "drafted" });
  expect(corrected).toMatchObject({ wordCount: OWN.length + 2, status: "drafted" });
  expect(offered(corrected)).toBeUndefined();
  const polished = OWN.replace("守灯人", "老守灯人").replace("那一页", "那页");
  expect(offered(withPatch(corrected, { content: polished }))).toEqual([
    [`${OWN}完。`, "replaced"],
  ]);
});

test("a draft leaves text alone that was typed since it was begun", () => {
  const typed = type(chapterWith(OWN), `${OWN}雾散了。`);
  expect(withDraft(typed, OWN, { content: FIRST, wordCount: 1 }).isInPlace).toBe(false);
  const drafted = draft(typed, FIRST, OWN);
  expect([drafted.content, offered(drafted)]).toEqual([`${OWN}雾散了。`, [[FIRST, "waiting"]]]);

  // The same when the last words reach the core after the draft.
  const late = type(draft(chapterWith(OWN), FIRST), `${OWN}雾散了。`, OWN);
  expect([late.content, offered(late)]).toEqual([`${OWN}雾散了。`, [[FIRST, "waiting"]]]);
});

test.each([
  ["all chosen and one key pressed", "a", true],
  ["another text pasted over it", "完全不同的一段话，写的是另一个人的故事。".repeat(3), true],
  ["the second half deleted but a sentence", OWN.slice(0, 28), false],
  ["a sentence put in", OWN.replace("他听见", "钟楼在雾里。他听见"), false],
  ["words changed at both ends", `${OWN.replace("守灯人", "老人").slice(0, -2)}边。`, false],
])("a save that loses most of a text keeps it: %s", (_, text, isKept) => {
  const changed = type(chapterWith(OWN), text);
  expect(changed.content).toBe(text);
  expect(offered(changed)).toEqual(isKept ? [[OWN, "shortened"]] : undefined);
  // Undone in the editor, there is nothing left to offer.
  expect(
    type(changed, `${OWN}又写一句。`).keptTexts?.some((kept) => kept.text === OWN),
  ).toBeFalsy();
});

const KNOWN = { textId: "first", summary: "他听见第二声钟响", review: null };
const NOTHING = { textId: expect.not.stringMatching("first"), summary: "", review: null };
const LATER = { textId: "later", summary: "钟没有响" };
/** As a review rewrites a text. */
const JUDGED = { ...KNOWN, review: { score: 80, dimensions: [], issues: [], suggestion: "" } };
const put = (chapter: Chapter, text: string) => withPut(chapter, { chapterId: "c", text });
const patch = (chapter: Chapter, content: string) => withPatch(chapter, { content });

test.each([
  ["words changed", OWN.replace("海雾", "晨雾")],
  ["most of it deleted", OWN.slice(0, 12)],
  ["another text in its place", FIRST],
])("a changed text keeps what is known of it, only a new draft begins without: %s", (_, text) => {
  const chapter = { ...chapterWith(OWN), ...KNOWN };
  for (const change of [type, put, patch]) {
    const changed = change(chapter, text);
    expect(changed).toMatchObject({ content: text, ...KNOWN });
    expect(type(type(changed, ""), "他")).toMatchObject(KNOWN);

    expect(draft(chapter, text)).toMatchObject(NOTHING);
    for (const found of [LATER, JUDGED]) {
      const drafted = { ...draft(chapter, `${OWN}${text}`), ...found };
      // Undone, and done again: each text has its own, however much they have in common.
      const undone = change(drafted, OWN);
      expect(undone).toMatchObject(KNOWN);
      expect(change(undone, drafted.content)).toMatchObject(found);
    }
  }
});

test("a text typed while a draft came is a change of the one that the creator saw", () => {
  const drafted = draft({ ...chapterWith(OWN), ...KNOWN }, FIRST);
  const late = type(drafted, `${OWN}雾散了。`, OWN);
  expect(late).toMatchObject({ ...KNOWN, keptTexts: [{ text: FIRST, ...NOTHING }] });
});

test("what a run finds out late goes with the text that it read, and with changes of that one", () => {
  const read = put({ ...chapterWith(OWN), ...KNOWN }, FIRST);
  const found = (chapter: Chapter) => ({ ...chapter, ...withFound(chapter, read, LATER) });
  const own = { text: OWN, ...KNOWN };
  const seen = { text: FIRST, ...LATER };
  expect(found(type(read, `${FIRST}他`))).toMatchObject({ ...LATER, keptTexts: [own] });
  expect(found(put(read, SECOND))).toMatchObject({ ...LATER, keptTexts: [seen, own] });
  expect(found(takeBack(read))).toMatchObject({ ...KNOWN, keptTexts: [seen] });
  expect(found(draft(read, SECOND))).toMatchObject({ ...NOTHING, keptTexts: [seen, own] });

  // An undone correction is kept nowhere.
  const corrected = put({ ...chapterWith(OWN), ...KNOWN }, OWN.replace("海雾", "晨雾"));
  expect(withFound(type(corrected, OWN), corrected, LATER)).toMatchObject(LATER);
});
