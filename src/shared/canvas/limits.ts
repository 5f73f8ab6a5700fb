import { cutText } from "../text.ts";

/** World pixels in each direction that the assistant may use. */
export const CANVAS_COORD_LIMIT = 5000;

/** The longest instruction, content, address and note. Lengths count UTF-16 units. */
export const CANVAS_TEXT_LIMIT = 2000;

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

/** The nearest whole number, halves upward, within the limit. */
export function boundCoord(value: number, limit = CANVAS_COORD_LIMIT): number {
  return Math.max(-limit, Math.min(limit, Math.round(value))) || 0;
}
