import type { ProjectKind, Volume } from "../../../../shared/types/project.ts";
import {
  appendChapterToVolume,
  makeChapter,
  makeVolume,
  mapChapters,
} from "../../stores/projects/volumes.ts";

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
  const unit = kind === "novel" ? "章" : "集";
  return appendChapterToVolume(volumes, volumeId, (order) =>
    makeChapter("new-", { title: `第${order}${unit}`, order }),
  );
}

export function withoutChapter(volumes: readonly Volume[], chapterId: string): Volume[] {
  return mapChapters(volumes, (chapter) => (chapter.id === chapterId ? null : chapter));
}
