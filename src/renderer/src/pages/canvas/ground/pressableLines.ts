import type { Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { type EdgeLine, lineAt } from "./edgeLines.ts";

let pressable: readonly EdgeLine[] = [];

export function setPressableLines(lines: readonly EdgeLine[]): void {
  pressable = lines;
}

/** The edge under a point of the stage. */
export function edgeAt(point: Point): string | null {
  return lineAt(pressable, point, useCanvas.getState().viewport)?.id ?? null;
}
