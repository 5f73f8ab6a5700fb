/**
 * The chapter's text with `next` in the place of the one passage of it that is among `known`. Null when
 * none is a part of it, or it is unclear which part is meant.
 */
export function replacePassage(
  content: string,
  known: readonly string[],
  next: string,
): string | null {
  // A revision may be no more than a part of what it was made of.
  const [passage] = known
    .map((each) => each.trim())
    .filter((each) => each && content.includes(each))
    .toSorted((a, b) => b.length - a.length);
  if (!passage || passage === content.trim()) return null;
  const [before = "", after = "", ...others] = content.split(passage);
  return others.length > 0 ? null : before + next.trim() + after;
}
