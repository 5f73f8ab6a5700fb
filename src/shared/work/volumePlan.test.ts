import { expect, test } from "vitest";
import { fingerprint } from "../fingerprint.ts";
import type { Chapter, ProjectTarget, Volume } from "../types/project.ts";
import { newChapter } from "./newChapter.ts";
import { nothingToPlan, OWN_PLAN, openChapters, stayingChapters, whatStays } from "./volumePlan.ts";

const KINDS: Record<string, Partial<Chapter>> = {
  empty: {},
  written: { content: "正文" },
  "emptied again": { keptTexts: [{}] as Chapter["keptTexts"] },
  outlined: { synopsis: "自己写的" },
  planned: { synopsis: "规划的", planned: fingerprint("规划的"), beats: ["登岛"] },
  "planned and changed": { synopsis: "改过的", planned: fingerprint("规划的"), beats: ["登岛"] },
  divided: { planned: OWN_PLAN, beats: ["登岛"] },
  "planned long ago": { synopsis: "规划的", beats: ["登岛"] },
};

const chaptersOf = (standing: readonly string[]) =>
  standing.map((each, place) => {
    const [order = "", ...kind] = each.split(" ");
    const fields = { id: `${place}`, title: `第${order}章`, order: Number(order) };
    return newChapter({ ...fields, ...KINDS[kind.join(" ")] });
  });

test.each([
  ["a new volume", [], 3, [1, 2, 3], ""],
  ["a shorter target", ["1 planned", "2 planned long ago", "3 empty"], 2, [1, 2, 3], ""],
  [
    "what a person wrote",
    [
      "1 written",
      "2 emptied again",
      "3 planned",
      "4 outlined",
      "5 planned and changed",
      "6 divided",
    ],
    1,
    [3],
    "已有正文的 2 章和自己写了梗概的 3 章",
  ],
  [
    "gaps and a number taken twice",
    ["2 written", "2 empty", "5 empty"],
    4,
    [5, 6, 7],
    "已有正文的 1 章",
  ],
  ["nothing left", ["1 written", "2 outlined"], 2, [], "已有正文的 1 章和自己写了梗概的 1 章"],
])("%s", (_, standing, chaptersPerVolume, numbers, staying) => {
  const chapters = chaptersOf(standing);
  const volume = { chapters } as Volume;
  const target = { chaptersPerVolume } as ProjectTarget;
  expect(openChapters(volume, target).map(({ number }) => number)).toEqual(numbers);
  expect(nothingToPlan(volume, target) === null).toBe(numbers.length > 0);
  expect(stayingChapters(chapters, "章")).toBe(staying);
});

test.each([
  ["fills what is missing", ["1 written", "2 planned", "3 empty"], [3, 4], "已有提纲的 1 章"],
  ["replaces a plan that lacks nothing", ["1 planned", "2 planned"], [1, 2], ""],
])("a plan that is tried again %s", (_, standing, numbers, staying) => {
  const chapters = chaptersOf(standing);
  const volume = { chapters } as Volume;
  const target = { chaptersPerVolume: Math.max(...numbers) } as ProjectTarget;
  const stays = whatStays(volume, target, true);
  expect(openChapters(volume, target, stays).map(({ number }) => number)).toEqual(numbers);
  expect(stayingChapters(chapters, "章", stays)).toContain(staying);
});
