import type { KeyboardEvent } from "react";

const STEPS: Record<"row" | "column", Record<string, number>> = {
  row: { ArrowLeft: -1, ArrowRight: 1 },
  column: { ArrowUp: -1, ArrowDown: 1 },
};

/**
 * Moves the focus among the elements that match `selector` inside the element that listens: arrows
 * go round in a circle, Home and End to the ends. Gives the element that took the focus.
 */
export function moveFocusByArrows(
  event: KeyboardEvent<HTMLElement>,
  selector: string,
  axis: "row" | "column",
): HTMLElement | null {
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)];
  const focused = items.indexOf(document.activeElement as HTMLElement);
  const step = STEPS[axis][event.key];
  let target: HTMLElement | undefined;
  if (event.key === "Home") target = items[0];
  else if (event.key === "End") target = items.at(-1);
  else if (step) target = items.at(focused < 0 && step < 0 ? -1 : (focused + step) % items.length);
  if (!target) return null;
  event.preventDefault();
  target.focus();
  return target;
}
