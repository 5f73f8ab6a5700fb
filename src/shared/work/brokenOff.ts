import type { Chapter } from "../types/project.ts";

const KEPT_LENGTH = 30;

const lastWords = (text: string) => text.replace(/\s/g, "").slice(-KEPT_LENGTH);

/** Notes how a text ends that broke off: as long as the chapter's text ends so, it isn't finished. */
export function withBreak({ brokenOff = [] }: Chapter, text: string): Pick<Chapter, "brokenOff"> {
  return { brokenOff: [...brokenOff, lastWords(text)] };
}

export function isUnfinished({ content, brokenOff = [] }: Chapter): boolean {
  return brokenOff.some((words) => lastWords(content).endsWith(words));
}

/** The present text counts as whole. */
export function withoutBreak({ content, brokenOff = [] }: Chapter): Pick<Chapter, "brokenOff"> {
  return { brokenOff: brokenOff.filter((words) => !lastWords(content).endsWith(words)) };
}
