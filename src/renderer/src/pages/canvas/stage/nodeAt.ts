import { COLLAPSED_HEIGHT, NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import type { Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { stagePointOf, worldPointOf } from "./stagePoint.ts";

/** The node whose card lies under a point of the world, the uppermost one. */
function nodeAtWorldPoint({ x, y }: Point): string | null {
  const { nodes, filters, collapsed } = useCanvas.getState();
  const node = nodes.findLast(
    (node) =>
      filters[node.type] &&
      x >= node.x &&
      y >= node.y &&
      x < node.x + NODE_WIDTH[node.type] &&
      y < node.y + (collapsed[node.id] ? COLLAPSED_HEIGHT : NODE_HEIGHT[node.type]),
  );
  return node?.id ?? null;
}

/**
 * The node under the pointer: of a card that is there as an element, or of one that is only drawn on
 * the ground. What lies over the stage has none.
 */
export function nodeAt(
  target: EventTarget | null,
  pointer: { clientX: number; clientY: number },
): string | null {
  if (!(target instanceof Element)) return null;
  const card = target.closest<HTMLElement>("[data-node-id]");
  if (card) return card.dataset.nodeId ?? null;
  if (!target.closest("[data-ground]")) return null;
  return nodeAtWorldPoint(worldPointOf(stagePointOf(pointer)));
}
