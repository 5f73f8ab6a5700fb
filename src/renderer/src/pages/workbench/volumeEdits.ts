import type { Chapter, ProjectKind, Volume } from "../../../../shared/types/project.ts";
import { makeChapter, makeVolume, mapChapters } from "../../stores/projects/volumes.ts";

const NUMERALS = "一二三四五六七八九十";

export function withNewVolume(volumes: readonly Volume[], kind: ProjectKind): Volume[] {
  const order = volumes.length + 1;
  const title = kind === "novel" ? `第${order}卷` : `第${NUMERALS[order - 1] ?? order}季`;
  return [...volumes, makeVolume({ title, order, premise: "（待生成本卷梗概）" })];
}

/** Null when the volume has gone. */
export function withNewChapter(
  volumes: readonly Volume[],
  volumeId: string,
  kind: ProjectKind,
): Volume[] | null {
  return appendTo(volumes, volumeId, (order) =>
    makeChapter("new-", { title: `第${order}${kind === "novel" ? "章" : "集"}`, order }),
  );
}

export function withoutChapter(volumes: readonly Volume[], chapterId: string): Volume[] {
  return mapChapters(volumes, (chapter) => (chapter.id === chapterId ? null : chapter));
}

/**
 * A chapter that was taken out comes back at the end of its volume, or of the last one when that has
 * gone too; null without volumes.
 */
export function withChapterBack(
  volumes: readonly Volume[],
  volumeId: string,
  chapter: Chapter,
): Volume[] | null {
  const home = volumes.find(({ id }) => id === volumeId) ?? volumes.at(-1);
  return home ? appendTo(volumes, home.id, (order) => ({ ...chapter, order })) : null;
}

function appendTo(
  volumes: readonly Volume[],
  volumeId: string,
  make: (order: number) => Chapter,
): Volume[] | null {
  if (!volumes.some(({ id }) => id === volumeId)) return null;
  return volumes.map((volume) =>
    volume.id === volumeId
      ? { ...volume, chapters: [...volume.chapters, make(volume.chapters.length + 1)] }
      : volume,
  );
}
