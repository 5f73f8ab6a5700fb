const KEPT_AT_MOST = 3;

/** Blanks at the ends don't count. */
export const isSameText = (a: string, b: string) => a.trim() === b.trim();

/**
 * What a field keeps once `next` has taken the place of `leaving`, in the order in which it is offered. One
 * that gives way to a kept text which `comesBack` is offered after all others.
 */
export function withReplaced(
  kept: readonly string[],
  leaving: string,
  next: string,
  comesBack = false,
): string[] {
  const others = kept.filter((text) => !isSameText(text, leaving) && !isSameText(text, next));
  const lost = leaving.trim() && !isSameText(leaving, next) ? [leaving] : [];
  return keepLast(comesBack ? [...others, ...lost] : [...lost, ...others]);
}

export const keepLast = <T>(newestFirst: readonly T[]): T[] => newestFirst.slice(0, KEPT_AT_MOST);
