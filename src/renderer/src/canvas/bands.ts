import type { CanvasNode } from "../../../shared/types/canvas.ts";
import { NODE_WIDTH } from "./cardSizes.ts";
import type { PlacedNode, Point } from "./geometry.ts";

/** The part of the canvas that belongs to one episode, down to where the next one begins. */
export interface Band extends Point {
  /** The chapter's node. */
  id: string;
}

/** A card that stands so little higher than its episode still belongs to it. */
const ABOVE = 48;

/** Where the episodes began when the canvas was last laid out, the uppermost first. */
export function bandsOf(nodes: readonly CanvasNode[]): Band[] {
  return nodes.flatMap(({ id, band }) => (band ? [{ id, ...band }] : [])).sort((a, b) => a.y - b.y);
}

/** The episode beside which a card stands. The cast to the left of all episodes stands by none. */
export function bandAt(bands: readonly Band[], { type, x, y }: PlacedNode): Band | undefined {
  const [first] = bands;
  const isCast = type === "character" || type === "worldbook";
  if (!first || (isCast && x + NODE_WIDTH[type] / 2 < first.x)) return undefined;
  return bands.findLast((band) => band.y - ABOVE <= y) ?? first;
}
