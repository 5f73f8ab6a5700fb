import type { CanvasNode, CanvasNodeType, CanvasViewport } from "../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface CanvasBounds extends Size {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

export type PlacedNode = Pick<CanvasNode, "type" | "x" | "y">;

/** The box around the nodes; all zero without any. */
export function computeBounds(nodes: readonly PlacedNode[]): CanvasBounds {
  if (nodes.length === 0) return { minX: 0, minY: 0, maxX: 0, maxY: 0, width: 0, height: 0 };
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const node of nodes) {
    minX = Math.min(minX, node.x);
    minY = Math.min(minY, node.y);
    maxX = Math.max(maxX, node.x + NODE_WIDTH[node.type]);
    maxY = Math.max(maxY, node.y + NODE_HEIGHT[node.type]);
  }
  return { minX, minY, maxX, maxY, width: maxX - minX, height: maxY - minY };
}

/** From the middle of the source's right side to the middle of the target's left one. */
export function edgePath(from: PlacedNode, to: PlacedNode): string {
  const [start, end] = edgeEnds(from, to);
  return linkDraftPath(start, end);
}

/** Half-way along the edge. */
export function edgeLabelPoint(from: PlacedNode, to: PlacedNode): Point {
  const [start, end] = edgeEnds(from, to);
  return { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 };
}

function edgeEnds(from: PlacedNode, to: PlacedNode): [Point, Point] {
  return [
    { x: from.x + NODE_WIDTH[from.type], y: from.y + NODE_HEIGHT[from.type] / 2 },
    { x: to.x, y: to.y + NODE_HEIGHT[to.type] / 2 },
  ];
}

/** How far an edge runs on before it turns, from each of its ends. */
export function bendOf(fromX: number, toX: number): number {
  return Math.max(48, 0.45 * Math.abs(toX - fromX));
}

/** A curve that leaves to the right and arrives from the left, wherever its ends are. */
export function linkDraftPath(from: Point, to: Point): string {
  const bend = bendOf(from.x, to.x);
  const [start, leaving, arriving, end] = [
    from,
    { x: from.x + bend, y: from.y },
    { x: to.x - bend, y: to.y },
    to,
  ].map(({ x, y }) => `${oneDecimal(x)} ${oneDecimal(y)}`);
  return `M ${start} C ${leaving}, ${arriving}, ${end}`;
}

function oneDecimal(value: number): number {
  return Math.round(value * 10) / 10;
}

/** Where a card is drawn on the stage; `height` is that of the card as it is, collapsed or not. */
export function nodeScreenRect(
  { type, x, y }: Point & { type: CanvasNodeType },
  height: number,
  viewport: CanvasViewport,
): Point & Size {
  const zoom = viewport.zoom > 0 && Number.isFinite(viewport.zoom) ? viewport.zoom : 1;
  return {
    x: viewport.x + x * zoom,
    y: viewport.y + y * zoom,
    width: NODE_WIDTH[type] * zoom,
    height: height * zoom,
  };
}
