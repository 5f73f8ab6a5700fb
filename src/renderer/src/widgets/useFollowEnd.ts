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

    const observer = new ResizeObserver(() => {
      if (following.current) toEnd(element);
    });
    const stopWatching = watchReader(element, following);
    observer.observe(element);
    observer.observe(content.current);
    return () => {
      stopWatching();
      observer.disconnect();
    };
  }, [box, content]);
}

/**
 * For the element that shows a text while it is written: it scrolls along, or what scrolls around it
 * does, until the reader goes up. Null while nothing is written.
 */
export function useFollowText<E extends HTMLElement>(text: string | null): RefObject<E | null> {
  const element = useRef<E>(null);
  const following = useRef(true);
  const isWritten = text !== null;

  useEffect(() => {
    const box = isWritten && scrollerOf(element.current);
    if (!box) return;
    following.current = true;
    return watchReader(box, following);
  }, [isWritten]);

  useLayoutEffect(() => {
    if (text && following.current) toEnd(scrollerOf(element.current));
  }, [text]);

  return element;
}

/** Notes whether the reader is at the end of the box, or has gone up from there. */
function watchReader(box: HTMLElement, following: RefObject<boolean>): () => void {
  let top = box.scrollTop;
  const onScroll = () => {
    const isUpward = box.scrollTop < top;
    top = box.scrollTop;
    const below = box.scrollHeight - box.clientHeight - top;
    if (isUpward) following.current = below < 1;
    else if (below < NEAR) following.current = true;
  };
  box.addEventListener("scroll", onScroll);
  return () => box.removeEventListener("scroll", onScroll);
}

function scrollerOf(element: HTMLElement | null): HTMLElement | null {
  let box = element;
  while (box && !/auto|scroll/.test(getComputedStyle(box).overflowY)) box = box.parentElement;
  return box;
}

function toEnd(element: HTMLElement | null): void {
  if (element) element.scrollTop = element.scrollHeight;
}
