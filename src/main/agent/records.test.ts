import { expect, test } from "vitest";
import type { Project } from "../../shared/types/project.ts";
import {
  countChineseWords,
  limitEnglishWords,
  locateChapter,
  toCharacterCard,
  toContinuityEntry,
  toScene,
  toShot,
  toWorldbookEntry,
  uid,
} from "./records.ts";

test("an id is its prefix, the time and six random characters", () => {
  const before = Date.now();
  const id = uid("char_");
  expect(id).toMatch(/^char_[0-9a-z]{14}$/);
  const time = Number.parseInt(id.slice(5, 13), 36);
  expect(time).toBeGreaterThanOrEqual(before);
  expect(time).toBeLessThanOrEqual(Date.now());
  expect(new Set(Array.from({ length: 100 }, () => uid())).size).toBe(100);
});

test("drafts become records with ids of their own and all that they have", () => {
  // A field that no line here knows.
  const more = { mood: "冷" };
  const card = toCharacterCard({
    ...more,
    name: "苏晚",
    aliases: [],
    role: "protagonist",
    profile: "",
    appearance: "",
    variations: [
      { label: "常服", description: "青衫", ...more },
      { label: "战甲", description: "银甲" },
    ],
    statusNotes: "",
  });
  expect(card).toMatchObject({
    ...more,
    variations: [{ label: "常服", ...more }, { label: "战甲" }],
  });
  expect(new Set(card.variations.map(({ id }) => id)).size).toBe(2);

  const place = { location: "书房", timeOfDay: "夜", synopsis: "", characterNames: ["苏晚"] };
  const scene = toScene({ ...more, title: "", ...place, characterIds: [card.id] }, 3);
  expect(scene).toEqual({
    ...more,
    id: scene.id,
    order: 3,
    title: "场3",
    location: "书房",
    timeOfDay: "夜",
    synopsis: "",
    characterIds: [card.id],
  });

  const shot = toShot(
    {
      ...more,
      sceneId: scene.id,
      order: 9,
      shotSize: "CU",
      cameraMovement: "pan",
      actionSummary: "回头",
      dialogue: "",
      visualPrompt: "",
      characterIds: [],
      characterNames: ["苏晚"],
      durationSec: 3,
      mediaType: "live",
    },
    1,
  );
  expect(shot).toMatchObject({ ...more, sceneId: scene.id, order: 1 });
  expect(shot).not.toHaveProperty("characterNames");

  expect(toWorldbookEntry({ key: "玄天宗", content: "宗门", ...more })).toMatchObject(more);

  const entry = { type: "event", description: "入城", status: "open", resolvedAt: "" } as const;
  const home = { id: "a", title: "第一章" };
  expect(toContinuityEntry(entry, home)).not.toHaveProperty("resolvedAt");
  expect(toContinuityEntry({ ...entry, ...more, resolvedAt: "第九章" }, home)).toMatchObject({
    ...more,
    chapterId: "a",
    chapterRef: "第一章",
    resolvedAt: "第九章",
  });
});

test.each([
  ["hello world 你好", 4],
  ["第1章 AI觉醒", 6],
  ["don’t it's well-known", 3],
  ["3.14", 2],
  ["end- 'quoted'", 2],
  ["，。！？…… Ａ１ かな", 0],
  ["", 0],
  [undefined, 0],
])("the words of %j", (text, count) => {
  expect(countChineseWords(text)).toBe(count);
});

test("prompts are cut by words", () => {
  expect(limitEnglishWords(" a  beautiful girl ", 3)).toBe("a  beautiful girl");
  expect(limitEnglishWords("a  beautiful\ngirl", 2)).toBe("a beautiful");
  expect(limitEnglishWords(undefined, 2)).toBe("");
});

test("a chapter is found with its volume, the first volume winning", () => {
  const first = { id: "v1", chapters: [{ id: "a" }] };
  const second = { id: "v2", chapters: [{ id: "a" }, { id: "b" }] };
  const project = { volumes: [first, second] } as unknown as Project;
  expect(locateChapter(project, "a")?.volume).toBe(first);
  expect(locateChapter(project, "b")).toEqual({ volume: second, chapter: second.chapters[1] });
  expect(locateChapter(project, "c")).toBeNull();
});
