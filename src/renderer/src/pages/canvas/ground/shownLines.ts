import type { Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { type EdgeLine, lineAt } from "./edgeLines.ts";

/** What the ground shows: only that can be pressed. */
let shown: readonly EdgeLine[] = [];

export function setShownLines(lines: readonly EdgeLine[]): void {
  shown = lines;
}

export function edgeAt(point: Point): string | null {
  return lineAt(shown, point, useCanvas.getState().viewport)?.id ?? null;
}
