import { useLayoutEffect } from "react";

/** What is disabled loses the focus: who pressed a button that turns busy finds it there again. */
export function useBusyFocus(busy: boolean): void {
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (!busy || !(focused instanceof HTMLElement) || !focused.matches(":disabled")) return;
    return () => {
      if (document.activeElement === document.body) focused.focus({ preventScroll: true });
    };
  }, [busy]);
}
