import type { ProjectKind, Volume } from "../../../../shared/types/project.ts";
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
  if (!volumes.some(({ id }) => id === volumeId)) return null;
  return volumes.map((volume) => {
    if (volume.id !== volumeId) return volume;
    const order = volume.chapters.length + 1;
    const title = `第${order}${kind === "novel" ? "章" : "集"}`;
    return { ...volume, chapters: [...volume.chapters, makeChapter("new-", { title, order })] };
  });
}

export function withoutChapter(volumes: readonly Volume[], chapterId: string): Volume[] {
  return mapChapters(volumes, (chapter) => (chapter.id === chapterId ? null : chapter));
}
