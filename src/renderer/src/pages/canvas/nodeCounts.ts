import { isFreeNodeType } from "../../../../shared/canvas/nodeTypes.ts";
import type { CanvasNode, CanvasStructuralType } from "../../../../shared/types/canvas.ts";

export type NodeCounts = Record<CanvasStructuralType | "free", number>;

/** All nodes, those of hidden types too. */
export function countNodes(nodes: readonly CanvasNode[]): NodeCounts {
  const counts = { chapter: 0, scene: 0, shot: 0, character: 0, worldbook: 0, free: 0 };
  for (const { type } of nodes) counts[isFreeNodeType(type) ? "free" : type] += 1;
  return counts;
}
