import type { Chapter } from "../types/project.ts";

/** A chapter or an article. */
type Written = Pick<Chapter, "content" | "brokenOff">;

const LAST_WORDS_LENGTH = 30;

const lastWords = (text: string) => text.replace(/\s/g, "").slice(-LAST_WORDS_LENGTH);

/** Notes how a text ends that broke off: as long as what is written ends so, it isn't finished. */
export function withBreak({ brokenOff = [] }: Pick<Written, "brokenOff">, text: string) {
  return { brokenOff: [...brokenOff, lastWords(text)] };
}

export function isUnfinished({ content, brokenOff = [] }: Written): boolean {
  return brokenOff.some((words) => lastWords(content).endsWith(words));
}

/** The present text counts as whole. */
export function withoutBreak({ content, brokenOff = [] }: Written) {
  return { brokenOff: brokenOff.filter((words) => !lastWords(content).endsWith(words)) };
}
