import type { Chapter, Volume } from "../types/project.ts";

/** The premise of a volume that nobody has planned yet. */
export const NO_OUTLINE = "（待生成大纲）";
const NOT_PLANNED = /^（待生成.*）$/;

export function isPlannedVolume({ premise }: Volume): boolean {
  return premise !== "" && !NOT_PLANNED.test(premise);
}

/** Whether a text would go with the chapter: its own, or one that can still be taken back. */
export function holdsText({ content, keptTexts = [] }: Chapter): boolean {
  return content !== "" || keptTexts.length > 0;
}

/** Nobody has planned the chapter or written in it yet. */
export function isPlaceholder(chapter: Chapter): boolean {
  return chapter.status === "idea" && !holdsText(chapter) && chapter.beats.length === 0;
}

/** Whether a text can be written from a plan of the chapter. */
export function hasPlan({ synopsis, beats }: Pick<Chapter, "synopsis" | "beats">): boolean {
  return synopsis !== "" || beats.length > 0;
}

/** Whether anything is planned or written in the chapter. */
export const holdsAnything = (chapter: Chapter) =>
  hasPlan(chapter) || chapter.content.trim() !== "";

/** Text typed by hand leaves the status as it was. */
export function isWritten(chapter: Pick<Chapter, "content" | "status">): boolean {
  return chapter.content.trim() !== "" || !isOnlyPlanned(chapter);
}

/** Whether a chapter's status says that nothing of its text was written by a run or a review. */
export function isOnlyPlanned({ status }: Pick<Chapter, "status">): boolean {
  return status === "idea" || status === "outlined";
}
