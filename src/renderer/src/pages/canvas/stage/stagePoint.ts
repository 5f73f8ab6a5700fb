import type { Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";

/** The stage's element, while there is one: points of the window are measured from its corner. */
let stage: HTMLElement | null = null;

export function registerStage(element: HTMLElement | null): void {
  stage = element;
}

export function stagePointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  const { left = 0, top = 0 } = stage?.getBoundingClientRect() ?? {};
  return { x: clientX - left, y: clientY - top };
}

export function windowPointOf({ x, y }: Point): Point {
  const { left = 0, top = 0 } = stage?.getBoundingClientRect() ?? {};
  return { x: left + x, y: top + y };
}

export function worldPointOf(point: Point): Point {
  const { x, y, zoom } = useCanvas.getState().viewport;
  return { x: (point.x - x) / zoom, y: (point.y - y) / zoom };
}

/**
 * Takes the focus from the field that had it, to the card that was pressed or to the stage: the next
 * key is meant for the canvas.
 */
export function takeFocus(pressed: EventTarget | null): void {
  const card = pressed instanceof Element ? pressed.closest<HTMLElement>("[data-node-id]") : null;
  (card ?? stage)?.focus({ preventScroll: true, focusVisible: false });
}
