import type { CanvasFreeType, CanvasNode } from "../../../../shared/types/canvas.ts";
import { placeAround, placeBeside } from "../blocks.ts";
import type { Point } from "../geometry.ts";
import { groupBy } from "../groupBy.ts";
import type { Turn } from "./turn.ts";

/**
 * Finds places for the new nodes that were given none: beside the node that they are linked to, be it
 * over other new ones, else around the middle. A single coordinate that was given counts.
 */
export function placeNewNodes(turn: Turn, middle: Point): void {
  const { nodes, created, unplaced } = turn;
  if (unplaced.size === 0) return;
  const added = created.flatMap((id) => (unplaced.has(id) && nodes.withId(id)) || []);
  const standing = nodes.all.filter(({ id }) => !unplaced.has(id));
  const neighbours = neighboursOf(turn);
  for (const [neighbour, group] of groupBy(added, ({ id }) => neighbours.get(id))) {
    const types = group.map(({ type }) => type as CanvasFreeType);
    const places = neighbour
      ? placeBeside(neighbour, types, standing)
      : placeAround(middle, types, standing);
    for (const [n, node] of group.entries()) {
      const placed = { ...node, ...places[n], ...unplaced.get(node.id) };
      nodes.replace(node, placed);
      standing.push(placed);
    }
  }
}

/** For each new node the nearest one along its links that has a place. */
function neighboursOf({ nodes, unplaced, extraEdges }: Turn): Map<string, CanvasNode> {
  const links = extraEdges
    .filter(({ from, to }) => unplaced.has(from) || unplaced.has(to))
    .flatMap(({ from, to }) => [[from, to] as const, [to, from] as const]);
  const found = new Map<string, CanvasNode>();
  const placeOf = (id: string) => (unplaced.has(id) ? found.get(id) : nodes.withId(id));
  for (;;) {
    const next = links.flatMap(([id, other]) => {
      const neighbour = unplaced.has(id) && !found.has(id) && placeOf(other);
      return neighbour ? [[id, neighbour] as const] : [];
    });
    if (next.length === 0) return found;
    for (const [id, neighbour] of next) if (!found.has(id)) found.set(id, neighbour);
  }
}
