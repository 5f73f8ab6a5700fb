/*
 * Shows a document's characters and lines; `memo` skips renders with the same text.
 */
import { memo, useDeferredValue, useMemo } from "react";
import { countNonBlank } from "../../../../shared/text.ts";
import { countDocLines } from "./docList.ts";

// Counting a long text may wait for the keys.

export const CharCount = memo(function CharCount({ text }: { text: string }) {
  // While typing, the first render keeps the old text and its memoized count; a later,
  // interruptible one counts the new text.
  const counted = useDeferredValue(text);
  return useMemo(() => `${countNonBlank(counted)} 字`, [counted]);
});

export const LineCount = memo(function LineCount({ text }: { text: string }) {
  const counted = useDeferredValue(text);
  return useMemo(() => `${countDocLines(counted)} 行`, [counted]);
});
