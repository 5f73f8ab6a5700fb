import { type RefObject, useEffect, useEffectEvent } from "react";

/** What is open, the newest last: only that one answers to Escape. */
const open: symbol[] = [];

/**
 * While `active`, Escape calls `onDismiss`, and with `inside` also a press outside that element.
 * Always the latest `onDismiss` is called, so a caller may pass a new one at every draw.
 */
export function useDismiss(
  active: boolean,
  onDismiss: () => void,
  inside?: RefObject<HTMLElement | null>,
): void {
  const dismiss = useEffectEvent(onDismiss);

  useEffect(() => {
    if (!active) return;
    const self = Symbol();
    open.push(self);
    const onKeyDown = (event: KeyboardEvent) => {
      // While an input method composes, Escape drops its candidates.
      if (event.key !== "Escape" || event.isComposing || event.defaultPrevented) return;
      if (open.at(-1) !== self) return;
      event.preventDefault();
      dismiss();
    };
    window.addEventListener("keydown", onKeyDown);
    return () => {
      open.splice(open.indexOf(self), 1);
      window.removeEventListener("keydown", onKeyDown);
    };
  }, [active]);

  useEffect(() => {
    if (!active || !inside) return;
    const onPress = (event: PointerEvent) => {
      if (!inside.current?.contains(event.target as Node)) dismiss();
    };
    document.addEventListener("pointerdown", onPress, true);
    return () => document.removeEventListener("pointerdown", onPress, true);
  }, [active, inside]);
}
