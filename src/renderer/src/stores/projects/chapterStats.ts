import type { Project } from "../../../../shared/types/project.ts";

/** Sums over every chapter; older chapters may lack a count or a list. */
export function chapterStats({ volumes }: Pick<Project, "volumes">) {
  const chapters = volumes.flatMap((volume) => volume.chapters);
  const sum = (values: (number | undefined)[]) =>
    values.reduce<number>((total, value) => total + (value ?? 0), 0);
  return {
    chapters: chapters.length,
    words: sum(chapters.map((chapter) => chapter.wordCount)),
    scenes: sum(chapters.map((chapter) => chapter.scenes?.length)),
    shots: sum(chapters.map((chapter) => chapter.shots?.length)),
  };
}
