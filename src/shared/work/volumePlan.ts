import { fingerprint } from "../fingerprint.ts";
import type { Chapter, ProjectKind, ProjectTarget, Volume } from "../types/project.ts";
import { nextNumber } from "./chapterNumbers.ts";
import { hasPlan, holdsText, isPlannedVolume } from "./chapterState.ts";

// What a plan of a book's volumes or a volume's chapters leaves as it is, and what it is made for.

/** Volumes may have been added by hand. */
export function wantedVolumes(volumes: readonly Volume[], target: ProjectTarget): number {
  return Math.max(1, target.volumes, volumes.length);
}

/** So may chapters. */
export function wantedChapters({ chapters }: Volume, { chaptersPerVolume }: ProjectTarget): number {
  return Math.max(1, chaptersPerVolume, chapters.length);
}

/** The numbers of the volumes that are yet to be planned, of as many as the book is to have. */
export function missingVolumes(volumes: readonly Volume[], target: ProjectTarget): number[] {
  const wanted = wantedVolumes(volumes, target);
  return Array.from({ length: wanted }, (_, place) => place + 1).filter((number) => {
    const volume = volumes[number - 1];
    return !volume || !isPlannedVolume(volume);
  });
}

/** A chapter that a plan is wanted for; one without an id is yet to be added. */
export interface OpenChapter {
  id?: string;
  number: number;
}

export type Stays = (chapter: Chapter) => boolean;

/**
 * Tells the chapters that a plan leaves as they are. A plan of what is missing leaves those that have one
 * too, unless it would have nothing to do.
 */
export function whatStays(volume: Volume, target: ProjectTarget, isFilling = false): Stays {
  return isFilling && missingChapters(volume, target) > 0 ? staysWithPlan : staysInPlan;
}

/** How many chapters are yet to be planned, of as many as the volume is to have. */
export function missingChapters(volume: Volume, target: ProjectTarget): number {
  return openChapters(volume, target, staysWithPlan).length;
}

const staysWithPlan: Stays = (chapter) => staysInPlan(chapter) || hasPlan(chapter);

/** What `planned` says of a plan that a person brought, beats and all. */
export const OWN_PLAN = "";

export const hasOwnPlan = (chapter: Chapter) => chapter.planned === OWN_PLAN && hasPlan(chapter);

/** A text stands there, or a synopsis or a whole plan of a person's. */
function staysInPlan(chapter: Chapter): boolean {
  return holdsText(chapter) || hasOwnPlan(chapter) || hasOwnSynopsis(chapter);
}

/** Whether a person wrote the synopsis, or another one than the plan's. */
export function hasOwnSynopsis({ synopsis, planned, beats }: Chapter): boolean {
  if (!synopsis.trim() || planned === OWN_PLAN) return false;
  return planned === undefined ? beats.length === 0 : planned !== fingerprint(synopsis);
}

/** By their numbers. Chapters keep theirs; an open one whose number another has goes to the end. */
export function openChapters(
  volume: Volume,
  target: ProjectTarget,
  stays: Stays = staysInPlan,
): OpenChapter[] {
  const inOrder = volume.chapters.toSorted((a, b) => a.order - b.order);
  const staying = new Set(inOrder.filter(stays));
  const taken = new Set([...staying].map(({ order }) => order));
  let next = nextNumber(volume);
  const open = inOrder.flatMap((chapter) => {
    if (staying.has(chapter)) return [];
    const number = taken.has(chapter.order) ? next++ : chapter.order;
    taken.add(number);
    return { id: chapter.id, number };
  });
  const missing = wantedChapters(volume, target) - inOrder.length;
  const added = Array.from({ length: missing }, () => ({ number: next++ }));
  return [...open, ...added].toSorted((a, b) => a.number - b.number);
}

/** Why no chapter of the volume can be planned; null when one can. */
export function nothingToPlan(volume: Volume, target: ProjectTarget): string | null {
  if (openChapters(volume, target).length > 0) return null;
  return "本卷每一章都有正文或自己写的梗概，没有要规划的；要往下写，请先新增章节";
}

const IN_A_ROW = new Intl.ListFormat("zh");

/** "已有正文的 40 章和自己写了梗概的 2 章"; empty when nothing stays. */
export function stayingChapters(
  chapters: readonly Chapter[],
  unit: string,
  stays: Stays = staysInPlan,
): string {
  const kinds: [name: string, isOfKind: Stays][] = [
    ["已有正文", holdsText],
    ["自己写了梗概", staysInPlan],
    ["已有提纲", stays],
  ];
  let before = 0;
  const counts = kinds.flatMap(([name, isOfKind]) => {
    const count = chapters.filter(isOfKind).length - before;
    before += count;
    return count > 0 ? `${name}的 ${count} ${unit}` : [];
  });
  return IN_A_ROW.format(counts);
}

/** How a chapter gets a new text that no plan is made for because it holds one; null for any other. */
export function wayToNewText(kind: ProjectKind, chapter: Chapter): string | null {
  if (hasPlan(chapter) || !holdsText(chapter)) return null;
  return kind === "novel"
    ? "这一章写过正文，还没有梗概；要重写，请先到「章纲规划」写上梗概"
    : "这里写过剧本，还没有梗概；要改写，请到「剧本编剧」";
}
