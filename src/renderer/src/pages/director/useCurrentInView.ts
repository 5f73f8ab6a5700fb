import { type RefObject, useEffect, useRef } from "react";

/**
 * Scrolls an item of a list into view when it becomes the current one. Only the list moves, which
 * bears the mark `data-scrolls`: what the creator looks at beside it stays.
 */
export function useCurrentInView<E extends HTMLElement>(isCurrent: boolean): RefObject<E | null> {
  const item = useRef<E>(null);
  useEffect(() => {
    const list = item.current?.closest("[data-scrolls]");
    if (!isCurrent || !item.current || !list) return;
    const inner = item.current.getBoundingClientRect();
    const outer = list.getBoundingClientRect();
    list.scrollBy({
      left: overhang(inner.left - outer.left, inner.right - outer.right),
      top: overhang(inner.top - outer.top, inner.bottom - outer.bottom),
    });
  }, [isCurrent]);
  return item;
}

function overhang(before: number, after: number): number {
  return Math.min(0, before) + Math.max(0, after);
}
