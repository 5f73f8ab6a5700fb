/*
 * Checks how the words after a command are matched to a chapter or a volume, against projects
 * stored for each case. A case gives the volumes, the words and the outcome, which is either the
 * id found or the whole error text. The order of storing and the `order` fields differ on purpose,
 * so that a mix-up of the two shows.
 */
import { expect, test } from "vitest";
import type { ChapterStatus, Volume } from "../../../shared/types/project.ts";
import { chapterOf, startTestBed, storeProject, volumeOf } from "../testBed.ts";
import { resolveTarget } from "./commandTargets.ts";

/**
 * Chapter ids are the volume's id and a number from 1, so `a2` is the second chapter of volume
 * `a`.
 */
function volume(id: string, order: number, ...statuses: ChapterStatus[]): Volume {
  const chapters = statuses.map((status, index) =>
    chapterOf(`${id}${index + 1}`, { order: index + 1, status }),
  );
  return volumeOf(id, chapters, { order });
}

/**
 * Brings both outcomes down to a string, so a case can expect an id or an error in the same
 * column.
 */
async function find(kind: "chapter-draft" | "volume-outline", volumes: Volume[], word: string) {
  const { id } = await storeProject("novel", { volumes });
  const found = await resolveTarget(id, kind, word);
  return "error" in found ? found.error : found.targetId;
}

/**
 * Builds the expected error for short cases only: it never shortens the list, repeats the word
 * uncut and takes the first chapter to have order 1.
 */
function missing(volumes: Volume[], word: string): string {
  const chapters = volumes.flatMap((each) => each.chapters.toSorted((a, b) => a.order - b.order));
  const listed = chapters.map(({ order, title }) => `第${order}章《${title}》`).join("、");
  return `未定位到章节「${word}」。当前共 ${chapters.length} 章：${listed}\n用法示例：/续写 第1章`;
}

test("a command finds its chapter by title, by number or as the next one", async () => {
  await startTestBed();
  // Stored against their order; the chapters of the second volume are stored backwards.
  const b = volume("b", 2, "drafted", "drafted");
  // With `b` stored first the chapters run b1, b2, a1, a2, a3. The last written one is b2, so the
  // next one is a1.
  const a = volume("a", 1, "outlined", "idea", "idea");
  const book = [b, { ...a, chapters: a.chapters.toReversed() }];
  // Both chapters are written, so there is no next one and an error is expected.
  const finished = [volume("a", 1, "final", "drafted")];
  // With a single chapter, words that name no target still mean that chapter, but a number that
  // doesn't fit must fail.
  const one = [volume("a", 1, "drafted")];
  // The first chapter has text of its own and must count as written, which makes t2 the next.
  const typed = volumeOf("t", [
    chapterOf("t1", { content: "亲手写的" }),
    chapterOf("t2", { order: 2 }),
  ]);
  // One title begins with the other: the longer must win when it is typed in full, the shorter
  // when other words follow.
  const blank = volumeOf("x", [
    chapterOf("x1", { title: "雨夜" }),
    chapterOf("x2", { title: "雨夜 归人，终", order: 2 }),
  ]);
  // The number in the first title is the whole title of the second chapter, so number and title
  // together point at different chapters.
  const named = volumeOf("n", [
    chapterOf("n1", { title: "第2章 雨夜" }),
    chapterOf("n2", { title: "第2章", order: 2 }),
  ]);
  const cases: [volumes: Volume[], word: string, target: string][] = [
    [book, "标题a2", "a2"],
    [book, "标题a2。", "a2"],
    [book, "第1章《标题a1》写冷些", "a1"],
    [book, "第一话 标题a1", "a1"],
    [[blank], "第2章《雨夜 归人，终》", "x2"],
    [[blank], "雨夜 归人，终", "x2"],
    [[blank], "雨夜 写冷些", "x1"],
    [book, "第二章，写长些", "b2"],
    [book, "第3章", "a3"],
    [book, "第二集！", "b2"],
    [book, "3", "a3"],
    [book, "第 3 章：写冷些", "a3"],
    [book, "第3章写得更紧张", "a3"],
    [book, "标题a3。写冷些", "a3"],
    [book, "下一章：写冷些", "a1"],
    [book, "下一章。", "a1"],
    [book, "下一话", "a1"],
    [book, "下一集，写长些", "a1"],
    ...[
      "最后一章",
      "写一段打斗戏",
      "一段打斗戏",
      "两章",
      "3.5万字",
      "第二卷第一章",
      "第1章《终局》",
      "第一章、第二章",
      "第一章和第二章",
      "第9章",
    ].map((word): [Volume[], string, string] => [book, word, missing(book, word)]),
    // The number alone is another chapter's title.
    [[named], "第2章《雨夜》", missing([named], "第2章《雨夜》")],
    [[a], "next", "a1"],
    [[typed], "下一章", "t2"],
    [one, "", "a1"],
    [one, "Next", "a1"],
    [one, "两人重逢", "a1"],
    [one, "第二卷第一章", missing(one, "第二卷第一章")],
    [one, "第二章", "未定位到章节「第二章」。当前共 1 章：第1章《标题a1》\n用法示例：/续写 第1章"],
    [
      finished,
      "下一章",
      "未定位到章节「下一章」。当前共 2 章：第1章《标题a1》、第2章《标题a2》\n用法示例：/续写 第1章",
    ],
    [[], "", "未定位到章节「（未指定）」。当前共 0 章：\n用法示例：/续写 第1章"],
  ];
  for (const [volumes, word, target] of cases) {
    // The word is also the message of the assertion, so a failing case names itself.
    expect(await find("chapter-draft", volumes, word), word).toBe(target);
  }
  // One chapter more than the error lists: it stops at the eighth and ends in "…".
  const long = volume("c", 1, ...Array<ChapterStatus>(9).fill("idea"));
  expect(await find("chapter-draft", [long], "")).toMatch(/第8章《标题c8》…\n/);
});

test("a command finds its volume by a part of the title or by number", async () => {
  await startTestBed();
  // Stored against their order: no word at all must give `a`, the first by `order`.
  const two = [volume("b", 2), volume("a", 1)];
  // "第二部分" must not be read as "第二部" with a word behind it, while "第二部写紧凑些" must.
  const cases: [volumes: Volume[], word: string, target: string][] = [
    [two, "", "a"],
    [two, "卷b", "b"],
    [two, "第二部", "b"],
    [two, "第2卷《卷b》", "b"],
    [two, "二。", "b"],
    [two, "第二部写紧凑些", "b"],
    [
      two,
      "第二部分",
      "未定位到卷「第二部分」。当前共 2 卷：第1卷《卷a》、第2卷《卷b》。用法示例：/卷提纲 卷a",
    ],
    [
      two,
      "终局",
      "未定位到卷「终局」。当前共 2 卷：第1卷《卷a》、第2卷《卷b》。用法示例：/卷提纲 卷a",
    ],
    [[volume("a", 1)], "终局", "a"],
    [[], "", "未定位到卷「（未指定）」。当前共 0 卷：。请先执行 /outline 生成大纲"],
  ];
  for (const [volumes, word, target] of cases) {
    expect(await find("volume-outline", volumes, word), word).toBe(target);
  }
});
