import { useDeferredValue } from "react";

/**
 * The entries of a list that may have hundreds: those that a window shows at first are drawn with the
 * page, the others between the frames that follow.
 */
export function useLongList<T>(entries: readonly T[], atFirst = 40): readonly T[] {
  const length = useDeferredValue(entries.length, 0);
  return entries.slice(0, Math.max(length, atFirst));
}
