import { useCallback } from "react";
import { type DirectorState, followDirector } from "./useDirector.ts";

/** A text that may change in every frame. `text` has to stay the same function. */
export function LiveText({
  text,
  className,
}: {
  text: (state: DirectorState) => string;
  className?: string;
}) {
  const follow = useCallback(
    (element: HTMLElement) => {
      let shown: string | null = null;
      return followDirector((state) => {
        const next = text(state);
        if (next !== shown) element.textContent = next;
        shown = next;
      });
    },
    [text],
  );
  return <span ref={follow} className={className} />;
}
