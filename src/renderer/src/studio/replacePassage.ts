import { withPlainBreaks } from "../../../shared/text.ts";

/** `text` is the whole chapter's. A passage that stands there several times is nowhere to put. */
type Replacement = { place: "passage" | "whole"; text: string } | { place: "unclear" };

/** Puts `next` in the place of what the chapter has of `known`; null when nothing of that stands there. */
export function replacePassage(
  chapter: string,
  known: readonly string[],
  next: string,
): Replacement | null {
  const content = withPlainBreaks(chapter);
  // A revision may be no more than a part of what it was made of.
  const [passage] = known
    .map((each) => withPlainBreaks(each).trim())
    .filter((each) => each && content.includes(each))
    .toSorted((a, b) => b.length - a.length);
  if (!passage) return null;
  if (passage === content.trim()) return { place: "whole", text: next };
  const [before = "", after = "", ...others] = content.split(passage);
  if (others.length > 0) return { place: "unclear" };
  return { place: "passage", text: before + next.trim() + after };
}
