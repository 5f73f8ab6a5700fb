import type { Chapter } from "./types/project.ts";

/** The premise of a volume that nobody has planned yet. */
export const NO_OUTLINE = "（待生成大纲）";

/** Whether a text would go with the chapter: its own, or one that can still be taken back. */
export function holdsText({ content, keptTexts = [] }: Chapter): boolean {
  return content !== "" || keptTexts.length > 0;
}

/** Nobody has planned the chapter or written in it yet. */
export function isPlaceholder(chapter: Chapter): boolean {
  return chapter.status === "idea" && !holdsText(chapter) && chapter.beats.length === 0;
}

/** Whether a chapter's status says that nothing of its text was written by a run or a review. */
export function isOnlyPlanned({ status }: Pick<Chapter, "status">): boolean {
  return status === "idea" || status === "outlined";
}
