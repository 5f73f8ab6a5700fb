import { expect, test } from "vitest";
import type { Volume } from "../../../../shared/types/project.ts";
import { withNewChapter, withNewVolume, withoutChapter } from "./volumeEdits.ts";

const volumes = (count: number) =>
  Array.from(
    { length: count },
    (_, index) => ({ id: `v${index}`, chapters: [] }) as never as Volume,
  );

test.each([
  ["novel", 9, "第10卷"],
  ["short_drama", 9, "第十季"],
  ["comic_drama", 10, "第11季"],
] as const)("a %s with %i volumes gets %s", (kind, count, title) => {
  expect(withNewVolume(volumes(count), kind).at(-1)).toMatchObject({ title, order: count + 1 });
});

test("a new chapter takes the next number of its volume, whatever was removed", () => {
  const add = (before: Volume[] | null) => withNewChapter(before ?? [], "v0", "comic_drama");
  const three = add(add(add(volumes(2)))) ?? [];
  const chapters = three[0]?.chapters ?? [];
  expect(new Set(chapters.map(({ id }) => id)).size).toBe(3);
  const again = add(withoutChapter(three, chapters[1]?.id ?? ""));
  expect(again?.[0]?.chapters.map(({ title }) => title)).toEqual(["第1集", "第3集", "第4集"]);
  expect(withNewChapter(three, "gone", "novel")).toBeNull();
});
