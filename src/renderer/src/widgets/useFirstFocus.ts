import { type RefObject, useEffect, useRef } from "react";

/**
 * For a part that takes the place of what had the focus, or was chosen in the rail: Tab goes on from its
 * beginning, and the keys that scroll reach it. A field that takes the focus by itself keeps it. The part
 * is another one for each `view`.
 */
export function useFirstFocus(view?: string): RefObject<HTMLDivElement | null> {
  const part = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each view
  useEffect(() => {
    const focused = document.activeElement;
    // What was just hidden still has the focus, until the page is drawn.
    const isFree =
      focused === document.body ||
      focused?.matches("[aria-current=page]") ||
      !focused?.checkVisibility();
    if (part.current && isFree) focusPart(part.current);
  }, [view]);
  return part;
}

/** Gives the focus to what doesn't take it by itself. */
export function focusPart(part: HTMLElement): void {
  part.tabIndex = -1;
  part.focus({ preventScroll: true });
  // From now on a press on its ground takes the focus from nothing.
  part.addEventListener("blur", () => part.removeAttribute("tabindex"), { once: true });
}
