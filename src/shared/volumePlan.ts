import { nextNumber } from "./chapterNumbers.ts";
import { hasPlan, holdsText } from "./chapterState.ts";
import { fingerprint } from "./fingerprint.ts";
import type { Chapter, ProjectKind, ProjectTarget, Volume } from "./types/project.ts";

// What a plan of a volume's chapters leaves as it is, and what it is made for.

/** A chapter that a plan is wanted for; one without an id is yet to be added. */
export interface OpenChapter {
  id?: string;
  number: number;
}

/** Whether the plan fits itself around the chapter: a text stands there, or a synopsis that a person wrote. */
export function staysInPlan(chapter: Chapter): boolean {
  return holdsText(chapter) || hasOwnSynopsis(chapter);
}

function hasOwnSynopsis({ synopsis, planned, beats }: Chapter): boolean {
  if (!synopsis.trim()) return false;
  return planned === undefined ? beats.length === 0 : planned !== fingerprint(synopsis);
}

/**
 * By their numbers. Chapters keep theirs; an open one whose number another has goes to the end. A volume in
 * which something stays isn't shortened.
 */
export function openChapters(volume: Volume, { chaptersPerVolume }: ProjectTarget): OpenChapter[] {
  const inOrder = volume.chapters.toSorted((a, b) => a.order - b.order);
  const staying = new Set(inOrder.filter(staysInPlan));
  const wanted = Math.max(1, chaptersPerVolume, staying.size > 0 ? inOrder.length : 0);
  const taken = new Set([...staying].map(({ order }) => order));
  let next = nextNumber(volume);
  const open = inOrder.slice(0, wanted).flatMap((chapter) => {
    if (staying.has(chapter)) return [];
    const number = taken.has(chapter.order) ? next++ : chapter.order;
    taken.add(number);
    return { id: chapter.id, number };
  });
  const added = Array.from({ length: wanted - inOrder.length }, () => ({ number: next++ }));
  return [...open, ...added].toSorted((a, b) => a.number - b.number);
}

/** Why no chapter of the volume can be planned; null when one can. */
export function nothingToPlan(volume: Volume, target: ProjectTarget): string | null {
  if (openChapters(volume, target).length > 0) return null;
  return "本卷每一章都有正文或自己写的梗概，没有要规划的；要往下写，请先新增章节";
}

/** "已有正文的 40 章和自己写了梗概的 2 章"; empty when nothing stays. */
export function stayingChapters(chapters: readonly Chapter[]): string {
  const written = chapters.filter(holdsText).length;
  const outlined = chapters.filter(staysInPlan).length - written;
  return [
    written > 0 && `已有正文的 ${written} 章`,
    outlined > 0 && `自己写了梗概的 ${outlined} 章`,
  ]
    .filter(Boolean)
    .join("和");
}

/** How a chapter gets a new text that no plan is made for because it holds one; null for any other. */
export function wayToNewText(kind: ProjectKind, chapter: Chapter): string | null {
  if (hasPlan(chapter) || !holdsText(chapter)) return null;
  return kind === "novel"
    ? "这一章写过正文，还没有梗概；要重写，请先到「章纲规划」写上梗概"
    : "这里写过剧本，还没有梗概；要改写，请到「剧本编剧」";
}
