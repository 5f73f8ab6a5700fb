import { startTransition, useEffect, useState } from "react";

/**
 * The entries of a list that may have hundreds: those that a window shows at first are drawn with the
 * page, the others between the frames that follow, twice as many each time.
 */
export function useLongList<T>(entries: readonly T[], atFirst = 40): readonly T[] {
  const [length, setLength] = useState(atFirst);
  const next = Math.max(atFirst, Math.min(entries.length, 2 * length));

  useEffect(() => {
    if (next !== length) startTransition(() => setLength(next));
  }, [next, length]);

  return entries.slice(0, length);
}

const AT_END = 8;
const BEFORE = 4;

/** The same for a list that opens at its end. */
export function useLongListFromEnd<T>(entries: readonly T[]): readonly T[] {
  const [start, setStart] = useState(Math.max(0, entries.length - AT_END));

  useEffect(() => {
    if (start > 0) startTransition(() => setStart(Math.max(0, start - BEFORE)));
  }, [start]);

  return entries.slice(start);
}
