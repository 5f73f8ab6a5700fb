import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasFreeType, CanvasNode, CanvasNodeData } from "../../../shared/types/canvas.ts";
import { freeView } from "./freeViews.ts";
import type { CanvasNodeView, CollapsedFlags, FreeView, StructuralView } from "./viewTypes.ts";

/**
 * Every card of the canvas: the project's, then the free ones. A card that hasn't changed is the very
 * record it was, so that only the others are drawn again.
 */
export function rebuildViews(
  structuralViews: readonly StructuralView[],
  nodes: readonly CanvasNode[],
  collapsed: CollapsedFlags,
): CanvasNodeView[] {
  // Thousands of cards ask: a set answers much faster than the flags would.
  const folded = new Set(Object.keys(collapsed).filter((id) => collapsed[id]));
  const freeOnes = nodes.flatMap((node) =>
    isFreeNodeType(node.type) ? [freeViewOf(node, node.type)] : [],
  );
  return [...structuralViews, ...freeOnes].map((view) => withFlag(view, folded.has(view.id)));
}

const freeViews = new WeakMap<CanvasNodeData, FreeView>();

/** Data is replaced when it changes, never written to. */
function freeViewOf({ id, refId, data = {} }: CanvasNode, type: CanvasFreeType): FreeView {
  const known = freeViews.get(data);
  if (known?.id === id) return known;
  const view = freeView(id, type, refId, data);
  freeViews.set(data, view);
  return view;
}

/** Of each card that was folded or unfolded, its other state. */
const otherStates = new WeakMap<CanvasNodeView, CanvasNodeView>();

function withFlag(view: CanvasNodeView, collapsed: boolean): CanvasNodeView {
  if (view.collapsed === collapsed) return view;
  const other = otherStates.get(view) ?? { ...view, collapsed };
  otherStates.set(view, other);
  return other;
}
