/**
 * The chapter's text with `next` in the place of the one passage of it that is among `known`, the newest
 * of them first. Null when none is a part of it, or it is unclear which part is meant.
 */
export function replacePassage(
  content: string,
  known: readonly string[],
  next: string,
): string | null {
  for (const each of known.toReversed()) {
    const passage = each.trim();
    const start = passage ? content.indexOf(passage) : -1;
    if (start < 0) continue;
    const isAll = passage === content.trim();
    const isTwice = content.includes(passage, start + 1);
    if (isAll || isTwice) return null;
    return content.slice(0, start) + next.trim() + content.slice(start + passage.length);
  }
  return null;
}
