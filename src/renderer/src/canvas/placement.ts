import { wholeCoord } from "../../../shared/canvas/reach.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import type { PlacedNode, Point, Size } from "./geometry.ts";

/** Between cards that come by themselves. */
export const GAP = 24;
const RINGS = 24;
/** The wanted place is the middle one of a square of so many columns and rows. */
const SPAN = 2 * RINGS + 1;

interface Wanted extends Size {
  /** Every node on the canvas. */
  nodes: readonly PlacedNode[];
  desired: Point;
}

/**
 * The wanted place for a new card, or the first free one on the rings around it, each read row by row
 * from the top left. When all are taken the card goes below everything.
 */
export function placeFreeNode(wanted: Wanted): Point {
  const { nodes, width, height, desired } = wanted;
  const steps = (start: number, step: number) =>
    Array.from({ length: SPAN }, (_, n) => wholeCoord(start + (n - RINGS) * step));
  const xs = steps(wholeCoord(desired.x), width + GAP);
  const ys = steps(wholeCoord(desired.y), height + GAP);
  const isTaken = takenPlaces(wanted, xs, ys);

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
  return { x: xs[RINGS] ?? 0, y: wholeCoord(lowest + 2 * GAP) };
}

/** By row and column: where the new card would come too close to another one. */
function takenPlaces(
  { nodes, width, height }: Wanted,
  xs: readonly number[],
  ys: readonly number[],
): Uint8Array {
  const clearance = GAP / 2;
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
