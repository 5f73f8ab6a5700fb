import { type RefObject, useEffect, useRef } from "react";

/**
 * For a part that takes the place of what had the focus: Tab goes on from its beginning, and the keys
 * that scroll reach it. A field that takes the focus by itself keeps it.
 */
export function useFirstFocus(): RefObject<HTMLDivElement | null> {
  const part = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = part.current;
    if (!element || document.activeElement !== document.body) return;
    element.tabIndex = -1;
    element.focus({ preventScroll: true });
    // From now on a press on its ground takes the focus from nothing.
    element.addEventListener("blur", () => element.removeAttribute("tabindex"), { once: true });
  }, []);
  return part;
}
