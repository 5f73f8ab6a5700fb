import { type RefObject, useEffect, useRef } from "react";

/** For what appears as the answer to a button: it scrolls into view by itself. */
export function useIntoView<E extends HTMLElement>(): RefObject<E | null> {
  const element = useRef<E>(null);
  useEffect(() => {
    // Its answer, a promise in newer engines, is none for React.
    element.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return element;
}
