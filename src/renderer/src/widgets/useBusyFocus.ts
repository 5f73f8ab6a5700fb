import { useEffect, useLayoutEffect, useRef } from "react";

/** What is disabled loses the focus: who pressed a button that turns busy finds it there again. */
export function useBusyFocus(busy: boolean): void {
  const pressed = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    const isPressed = busy && focused instanceof HTMLElement && focused.matches(":disabled");
    if (isPressed) pressed.current = focused;
  }, [busy]);
  useEffect(() => {
    if (!busy) return;
    // The button that ended it has gone by then.
    return () => {
      if (document.activeElement === document.body) pressed.current?.focus({ preventScroll: true });
      pressed.current = null;
    };
  }, [busy]);
}
