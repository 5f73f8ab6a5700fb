import { boundCoord } from "../../../shared/canvas/limits.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import type { PlacedNode, Point, Size } from "./geometry.ts";

const GAP = 24;
const RINGS = 24;
/** The wanted place is the middle one of a square of so many columns and rows. */
const SPAN = 2 * RINGS + 1;

/** What is no finite number counts as 0. */
export function clampCoord(value: unknown, limit?: number): number {
  return typeof value === "number" && Number.isFinite(value) ? boundCoord(value, limit) : 0;
}

interface Wanted extends Size {
  /** Every node on the canvas. */
  nodes: readonly PlacedNode[];
  desired: Point;
  gap?: number;
  /** How far from the origin the place may be. */
  limit?: number;
}

/**
 * The wanted place for a new card, or the first free one on the rings around it, each read row by row
 * from the top left. When all are taken the card goes below everything.
 */
export function placeFreeNode(wanted: Wanted): Point {
  const { nodes, width, height, desired, gap = GAP, limit } = wanted;
  const steps = (start: number, step: number) =>
    Array.from({ length: SPAN }, (_, n) => clampCoord(start + (n - RINGS) * step, limit));
  const xs = steps(clampCoord(desired.x, limit), width + gap);
  const ys = steps(clampCoord(desired.y, limit), height + gap);
  const isTaken = takenPlaces(wanted, xs, ys, gap / 2);

  for (let ring = 0; ring <= RINGS; ring += 1) {
    for (let row = RINGS - ring; row <= RINGS + ring; row += 1) {
      const isWholeRow = Math.abs(row - RINGS) === ring;
      for (let column = RINGS - ring; column <= RINGS + ring; column += isWholeRow ? 1 : 2 * ring) {
        if (!isTaken[row * SPAN + column]) return { x: xs[column] ?? 0, y: ys[row] ?? 0 };
      }
    }
  }
  const lowest = nodes.reduce(
    (y, node) => Math.max(y, node.y + NODE_HEIGHT[node.type]),
    ys[RINGS] ?? 0,
  );
  return { x: xs[RINGS] ?? 0, y: clampCoord(lowest + 2 * gap, limit) };
}

/** By row and column: where the new card would come too close to another one. */
function takenPlaces(
  { nodes, width, height }: Wanted,
  xs: readonly number[],
  ys: readonly number[],
  clearance: number,
): Uint8Array {
  const isTaken = new Uint8Array(SPAN * SPAN);
  const end = (ys.at(-1) ?? 0) + height + clearance;
  for (const node of nodes) {
    // Most cards of a long work stand far below.
    if (node.y >= end) continue;
    const right = node.x + NODE_WIDTH[node.type] + clearance;
    const bottom = node.y + NODE_HEIGHT[node.type] + clearance;
    const firstColumn = firstAbove(xs, node.x - width - clearance);
    for (let row = firstAbove(ys, node.y - height - clearance); at(ys, row) < bottom; row += 1) {
      for (let column = firstColumn; at(xs, column) < right; column += 1) {
        isTaken[row * SPAN + column] = 1;
      }
    }
  }
  return isTaken;
}

function at(values: readonly number[], index: number): number {
  return values[index] ?? Number.POSITIVE_INFINITY;
}

/** Of rising values, by halving. */
function firstAbove(values: readonly number[], low: number): number {
  let [start, end] = [0, values.length];
  while (start < end) {
    const middle = (start + end) >> 1;
    if (at(values, middle) > low) end = middle;
    else start = middle + 1;
  }
  return start;
}
