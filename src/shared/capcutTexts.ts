import type { CapcutChoice } from "./types/capcut.ts";
import type { Chapter, Project } from "./types/project.ts";

/** The most that one draft takes. */
export const CAPCUT_TEXTS_AT_MOST = 60;

/** As much of each text. */
export const CAPCUT_TEXT_LENGTH = 500;

export function chosenChapters({ volumes }: Project, { chapterId }: CapcutChoice): Chapter[] {
  const chapters = volumes.flatMap((volume) => volume.chapters);
  return chapterId ? chapters.filter(({ id }) => id === chapterId) : chapters;
}

/** Those of the chosen chapters that go into one draft. */
export function chosenPart<T>(texts: readonly T[], { part = 1 }: CapcutChoice): T[] {
  return texts.slice((part - 1) * CAPCUT_TEXTS_AT_MOST, part * CAPCUT_TEXTS_AT_MOST);
}
