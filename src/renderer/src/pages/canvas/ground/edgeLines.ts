import type { CanvasEdge, CanvasNode, CanvasViewport } from "../../../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import type { Point, Size } from "../../../canvas/geometry.ts";
import { type Curve, isNearCurve } from "./curve.ts";

/** From the tree, drawn by someone, or from a character to where it appears. */
export type EdgeKind = "plain" | "link" | "weak";

/** An edge between two cards that are shown, in the world. It leaves to the right and arrives so too. */
export interface EdgeLine {
  id: string;
  kind: EdgeKind;
  label: string;
  startX: number;
  startY: number;
  endX: number;
  endY: number;
  bend: number;
}

export function edgeLines(
  edges: readonly CanvasEdge[],
  nodeById: ReadonlyMap<string, CanvasNode>,
): EdgeLine[] {
  const lines: EdgeLine[] = [];
  for (const { id, from, to, weak, label } of edges) {
    const source = nodeById.get(from);
    const target = nodeById.get(to);
    if (!source || !target) continue;
    const startX = source.x + NODE_WIDTH[source.type];
    const text = weak ? "" : (label?.trim() ?? "");
    lines.push({
      id,
      kind: weak ? "weak" : text ? "link" : "plain",
      label: text,
      startX,
      startY: source.y + NODE_HEIGHT[source.type] / 2,
      endX: target.x,
      endY: target.y + NODE_HEIGHT[target.type] / 2,
      bend: Math.max(48, 0.45 * Math.abs(target.x - startX)),
    });
  }
  return lines;
}

/** More lines that only pass through would be a hatching. */
const MOST_PASSING = 400;

/**
 * The lines that are drawn: all that begin or end in the view, and of those that only pass through it
 * a share when they are too many to follow, always the same one while the view moves.
 */
export function linesInView(
  lines: readonly EdgeLine[],
  viewport: CanvasViewport,
  view: Size,
): EdgeLine[] {
  const left = -viewport.x / viewport.zoom;
  const top = -viewport.y / viewport.zoom;
  const right = left + view.width / viewport.zoom;
  const bottom = top + view.height / viewport.zoom;
  const isInside = (x: number, y: number) => x >= left && x <= right && y >= top && y <= bottom;

  const inView: EdgeLine[] = [];
  const passing: { line: EdgeLine; place: number }[] = [];
  for (const [place, line] of lines.entries()) {
    const { startX, startY, endX, endY, bend } = line;
    if (Math.min(startY, endY) > bottom || Math.max(startY, endY) < top) continue;
    if (Math.min(startX, endX - bend) > right || Math.max(startX + bend, endX) < left) continue;
    if (isInside(startX, startY) || isInside(endX, endY)) inView.push(line);
    else passing.push({ line, place });
  }
  let share = 1;
  while (passing.length / share > MOST_PASSING) share *= 2;
  for (const { line, place } of passing) if (place % share === 0) inView.push(line);
  return inView;
}

/** On the stage. */
export function curveOf(
  { startX, startY, endX, endY, bend }: EdgeLine,
  { x, y, zoom }: CanvasViewport,
): Curve {
  const [fromX, fromY, toX, toY] = [
    x + startX * zoom,
    y + startY * zoom,
    x + endX * zoom,
    y + endY * zoom,
  ];
  const pull = bend * zoom;
  return [fromX, fromY, fromX + pull, fromY, toX - pull, toY, toX, toY];
}

/** Half the width of the band in which a line can be pressed. */
const REACH = 8;

/** The line under the pointer, the uppermost one. */
export function lineAt(
  lines: readonly EdgeLine[],
  point: Point,
  viewport: CanvasViewport,
): EdgeLine | undefined {
  return lines.findLast((line) => isNearCurve(curveOf(line, viewport), point, REACH));
}
