import { sharedEnds } from "../../../../../shared/text.ts";

/** A part of a text; `end` is the place behind it. */
export interface TextSelection {
  start: number;
  end: number;
}

/** The passage without the blanks at its ends, which a rewrite doesn't bring back. */
export function withoutBlankEnds(text: string, { start, end }: TextSelection): TextSelection {
  const part = text.slice(start, end);
  return {
    start: start + part.length - part.trimStart().length,
    end: end - part.length + part.trimEnd().length,
  };
}

/**
 * Where a passage of `before` stands in `now`, after the text was worked on; null when it has gone.
 * One in which a few words were changed is still there.
 */
export function findPassage(
  before: string,
  passage: TextSelection,
  now: string,
): TextSelection | null {
  const { start, end } = passage;
  const shared = sharedEnds(before, now);
  const moved = now.length - before.length;
  if (end <= shared.start) return passage;
  if (start >= before.length - shared.end) return { start: start + moved, end: end + moved };

  const text = before.slice(start, end);
  const found = now.indexOf(text);
  if (found >= 0) {
    return now.includes(text, found + 1) ? null : { start: found, end: found + text.length };
  }
  const left = shared.start - start;
  const right = end - (before.length - shared.end);
  const changed = Math.max(end - start, end - start + moved) - left - right;
  const isInside = left >= 0 && right >= 0 && changed < left + right;
  return isInside ? { start, end: end + moved } : null;
}

export function applyDialogueRewrite(
  text: string,
  { start, end }: TextSelection,
  rewrite: string,
): string {
  return text.slice(0, start) + rewrite.trim() + text.slice(end);
}
