import { cutText } from "../text.ts";

/** The longest instruction, address and note. Lengths count UTF-16 units. */
export const CANVAS_TEXT_LIMIT = 2000;

/** More than any reply holds: what a model wrote for a card is taken whole. */
export const CANVAS_CONTENT_LIMIT = 100_000;

/** Of cards' texts, so much goes along with one instruction: a longer one can't be rewritten. */
export const TOLD_TEXT_LIMIT = 8000;

/** The longest title, model name and price text. */
export const CANVAS_TITLE_LIMIT = 200;

export const CANVAS_LABEL_LIMIT = 120;

/** Of one answer of the assistant. */
export const MAX_CANVAS_OPS = 80;

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is to be removed
const CONTROL_CHARACTERS = /[\u0000-\u0008\u000b\u000c\u000e-\u001f]/g;

export function boundText(text: string, limit: number): string {
  return cutText(text.replace(CONTROL_CHARACTERS, ""), limit);
}
