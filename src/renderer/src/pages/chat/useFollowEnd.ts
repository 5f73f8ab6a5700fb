import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";

/** How close to the end counts as being there. */
const NEAR = 24;

/**
 * Keeps a scrolling box at its end while its content grows, unless the reader has gone up. A change of
 * `jump` leads back to the end.
 */
export function useFollowEnd(
  box: RefObject<HTMLElement | null>,
  content: RefObject<HTMLElement | null>,
  jump: unknown,
): void {
  const following = useRef(true);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `jump` is all that counts
  useLayoutEffect(() => {
    following.current = true;
    toEnd(box.current);
  }, [jump]);

  useEffect(() => {
    const element = box.current;
    if (!element || !content.current) return;

    let top = element.scrollTop;
    const onScroll = () => {
      const isUpward = element.scrollTop < top;
      top = element.scrollTop;
      const below = element.scrollHeight - element.clientHeight - top;
      if (isUpward) following.current = below < 1;
      else if (below < NEAR) following.current = true;
    };
    const observer = new ResizeObserver(() => {
      if (following.current) toEnd(element);
    });

    element.addEventListener("scroll", onScroll);
    observer.observe(element);
    observer.observe(content.current);
    return () => {
      element.removeEventListener("scroll", onScroll);
      observer.disconnect();
    };
  }, [box, content]);
}

function toEnd(element: HTMLElement | null): void {
  if (element) element.scrollTop = element.scrollHeight;
}
