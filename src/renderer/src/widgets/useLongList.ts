import { useDeferredValue } from "react";

/** More than any window shows at first. */
const AT_ONCE = 40;

/**
 * The entries of a list that may have hundreds: the first ones are drawn with the page, the others
 * between the frames that follow.
 */
export function useLongList<T>(entries: readonly T[]): readonly T[] {
  const length = useDeferredValue(entries.length, 0);
  return entries.slice(0, Math.max(length, AT_ONCE));
}
