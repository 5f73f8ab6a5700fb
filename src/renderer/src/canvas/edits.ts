import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type {
  CanvasEdge,
  CanvasFreeType,
  CanvasNode,
  CanvasNodeData,
} from "../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import type { CanvasContent } from "./document.ts";
import { defaultNodeData, makeFreeNodeId, nextFreeTitle } from "./freeNodes.ts";
import type { Point } from "./geometry.ts";
import { layOut } from "./layout.ts";
import { checkCanvasLink, deleteCanvasEdge, EDGE_LINK_LABEL } from "./links.ts";
import { placeFreeNode } from "./placement.ts";
import { rebuildViews } from "./views.ts";

/** A canvas under the creator's hands. */
export interface EditedCanvas extends CanvasContent {
  /** Never both. */
  selectedId: string | null;
  selectedEdgeId: string | null;
}

/** What an edit changes; null when it can't be made. */
type Changes = Partial<EditedCanvas> | null;

/** A hand moves it, unless `placed` says that it only puts it back. */
export function moveNode(
  { nodes }: EditedCanvas,
  id: string,
  { x, y }: Point,
  placed = true,
): Changes {
  return replaceNode(nodes, id, (node) =>
    isFreeNodeType(node.type) ? { ...node, x, y } : { ...node, x, y, placed },
  );
}

/** The project's cards go back to where they stand by themselves. */
export function relayout({ structuralViews, nodes }: EditedCanvas): Changes {
  if (structuralViews.length === 0) return null;
  const released = nodes.map((node) => (node.placed ? { ...node, placed: false } : node));
  return { nodes: layOut(structuralViews, released) };
}

export function toggleCollapsed(canvas: EditedCanvas, id: string): Changes {
  const collapsed = { ...canvas.collapsed, [id]: canvas.collapsed[id] !== true };
  const changes = replaceNode(canvas.nodes, id, (node) => ({ ...node, collapsed: collapsed[id] }));
  return withViews(canvas, { ...changes, collapsed });
}

export function createNode(canvas: EditedCanvas, type: CanvasFreeType, desired: Point): Changes {
  const id = makeFreeNodeId();
  const place = placeFreeNode({
    nodes: canvas.nodes,
    width: NODE_WIDTH[type],
    height: NODE_HEIGHT[type],
    desired,
  });
  const data = { ...defaultNodeData(type), title: nextFreeTitle(canvas.nodes, type) };
  const nodes = [...canvas.nodes, { id, type, refId: id, ...place, data }];
  return withViews(canvas, { nodes, selectedId: id, selectedEdgeId: null });
}

export function updateNodeData(canvas: EditedCanvas, id: string, patch: CanvasNodeData): Changes {
  const changes = replaceNode(canvas.nodes, id, (node) =>
    isFreeNodeType(node.type) ? { ...node, data: { ...node.data, ...byHand(patch) } } : null,
  );
  return changes && withViews(canvas, changes);
}

/** The creator's own typing: what they delete there isn't kept. */
export function typeIntoNode(canvas: EditedCanvas, id: string, patch: CanvasNodeData): Changes {
  const changes = updateNodeData(canvas, id, patch);
  return changes && { ...changes, kept: canvas.kept };
}

/** An address that the creator gives may be fetched. */
function byHand(patch: CanvasNodeData): CanvasNodeData {
  return patch.url === undefined ? patch : { ...patch, urlFromModel: undefined };
}

/** The node's links go with it. */
export function deleteNode(canvas: EditedCanvas, id: string): Changes {
  const node = canvas.nodes.find((candidate) => candidate.id === id);
  if (!isFreeNodeType(node?.type)) return null;
  const { [id]: _, ...collapsed } = canvas.collapsed;
  const goesToo = ({ from, to }: CanvasEdge) => from === id || to === id;
  const { selectedId, selectedEdgeId } = canvas;
  return withViews(canvas, {
    nodes: canvas.nodes.filter((other) => other !== node),
    extraEdges: canvas.extraEdges.filter((edge) => !goesToo(edge)),
    collapsed,
    selectedId: selectedId === id ? null : selectedId,
    selectedEdgeId: canvas.extraEdges.some((edge) => edge.id === selectedEdgeId && goesToo(edge))
      ? null
      : selectedEdgeId,
  });
}

/** A link that the project has itself, and that was hidden, shows again. */
export function addEdge(canvas: EditedCanvas, from: string, to: string, label = ""): Changes {
  const { extraEdges, hiddenEdges } = canvas;
  const link = checkCanvasLink({ ...canvas, from, to });
  if (link.ok) {
    const edge = { id: link.id, from, to, label: label.trim() || EDGE_LINK_LABEL };
    return { extraEdges: [...extraEdges, edge] };
  }
  const isHidden = hiddenEdges.includes(link.id);
  return isHidden ? { hiddenEdges: hiddenEdges.filter((id) => id !== link.id) } : null;
}

export function deleteEdge(canvas: EditedCanvas, id: string): Changes {
  const { removed, extraEdges, hiddenEdges } = deleteCanvasEdge(canvas, id);
  if (!removed) return null;
  const selectedEdgeId = canvas.selectedEdgeId === id ? null : canvas.selectedEdgeId;
  return { extraEdges, hiddenEdges, selectedEdgeId };
}

function replaceNode(
  nodes: readonly CanvasNode[],
  id: string,
  change: (node: CanvasNode) => CanvasNode | null,
): { nodes: CanvasNode[] } | null {
  const index = nodes.findIndex((node) => node.id === id);
  const node = nodes[index];
  const changed = node && change(node);
  return changed ? { nodes: nodes.with(index, changed) } : null;
}

function withViews(canvas: EditedCanvas, changes: Partial<EditedCanvas>): Partial<EditedCanvas> {
  const { structuralViews, nodes, collapsed } = { ...canvas, ...changes };
  return { ...changes, views: rebuildViews(structuralViews, nodes, collapsed) };
}
