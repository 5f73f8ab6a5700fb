import type { Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { stageSize } from "./stageSize.ts";

/** The stage's element, while there is one. */
let stage: HTMLElement | null = null;

/** Its place in the window. Asking at every move would have the engine lay out half-made cards. */
let corner: Point = { x: 0, y: 0 };

/** To be called whenever the stage may have another size: its place changes with that. */
export function measureStage(element: HTMLElement | null): void {
  stage = element;
  if (!element) return;
  const { left, top, width, height } = element.getBoundingClientRect();
  const known = stageSize.getState();
  if (width !== known.width || height !== known.height) stageSize.setState({ width, height });
  corner = { x: left, y: top };
}

export function stagePointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  return { x: clientX - corner.x, y: clientY - corner.y };
}

export function windowPointOf({ x, y }: Point): Point {
  return { x: corner.x + x, y: corner.y + y };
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
