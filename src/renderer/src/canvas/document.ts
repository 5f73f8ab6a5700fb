import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import type {
  CanvasDoc,
  CanvasEdge,
  CanvasNode,
  CanvasNodeData,
  CanvasViewport,
} from "../../../shared/types/canvas.ts";
import type { Project } from "../../../shared/types/project.ts";
import { buildCanvasEdges } from "./edges.ts";
import { makeFreeNodeId } from "./freeNodes.ts";
import type { Point } from "./geometry.ts";
import { autoLayout } from "./layout.ts";
import { type CanvasEdges, hasEdge } from "./links.ts";
import { buildCanvasViews } from "./projectViews.ts";
import { clampZoom, UNPOSITIONED } from "./viewport.ts";
import { rebuildViews } from "./views.ts";
import type { CanvasNodeView, CollapsedFlags, StructuralView } from "./viewTypes.ts";

/** Marks an edge of the project that was deleted: it is hidden for as long as the project has it. */
export const HIDDEN_EDGE_LABEL = "__inkwren_hidden__";

/** All that is on a canvas. Its records are replaced when they change, never written to. */
export interface CanvasContent extends CanvasEdges {
  /** The project's cards as they were when the canvas was opened. */
  structuralViews: readonly StructuralView[];
  /** Every card: the project's, then the free ones. */
  views: readonly CanvasNodeView[];
  /** In the order of the views. */
  nodes: readonly CanvasNode[];
  collapsed: CollapsedFlags;
  viewport: CanvasViewport;
}

interface OpenedCanvas extends CanvasContent {
  /** The view was never positioned. */
  needsFit: boolean;
  /** What is saved no longer goes with the project. */
  isOutdated: boolean;
}

type Saved = Record<string, unknown>;

/** Lays what is saved of a canvas over the project as it is now. */
export function openCanvas(project: Project): OpenedCanvas {
  const doc: Saved = isRecord(project.canvas) ? { ...project.canvas } : {};
  const savedNodes = Array.isArray(doc.nodes) ? doc.nodes.filter(isRecord) : [];
  const collapsed = Object.fromEntries(
    savedNodes.filter((node) => node.collapsed).map(({ id }) => [String(id), true]),
  );
  const structuralViews = buildCanvasViews(project, collapsed);
  const edges = buildCanvasEdges(structuralViews);
  const structuralEdges = edges.filter(({ weak }) => !weak);
  const weakEdges = edges.filter(({ weak }) => weak);

  const savedById = new Map(savedNodes.map((node) => [node.id, node]));
  const positions = autoLayout(structuralViews);
  const nodes = [
    ...structuralViews.map(({ id, type, refId, collapsed }) => {
      const { x, y } = savedPoint(savedById.get(id)) ?? positions.get(id) ?? { x: 0, y: 0 };
      return { id, type, refId, x, y, collapsed };
    }),
    ...savedNodes.flatMap((node) => freeNode(node) ?? []),
  ];
  const savedStructural = savedNodes.filter(({ type }) => !isFreeNodeType(type));
  return {
    structuralViews,
    views: rebuildViews(structuralViews, nodes, collapsed),
    nodes,
    collapsed,
    structuralEdges,
    weakEdges,
    ...classifySavedEdges(
      doc.edges,
      (id) => hasEdge(structuralEdges, id) || hasEdge(weakEdges, id),
    ),
    ...openViewport(doc.viewport),
    isOutdated:
      !Array.isArray(doc.nodes) ||
      savedStructural.length !== structuralViews.length ||
      structuralViews.some(({ id }) => !savedById.has(id)),
  };
}

function savedPoint(node: Saved | undefined): Point | null {
  return isFiniteNumber(node?.x) && isFiniteNumber(node.y) ? { x: node.x, y: node.y } : null;
}

function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

/** Null for a node that isn't a free one. */
function freeNode(saved: Saved): CanvasNode | null {
  const { type, x, y, collapsed } = saved;
  if (!isFreeNodeType(type)) return null;
  const id = textIn(saved.id) || makeFreeNodeId();
  return {
    id,
    type,
    refId: textIn(saved.refId) || id,
    x: isFiniteNumber(x) ? x : 0,
    y: isFiniteNumber(y) ? y : 0,
    collapsed: Boolean(collapsed),
    data: isRecord(saved.data) ? freeData(saved.data) : {},
  };
}

const TEXT_FIELDS = ["title", "content", "url", "model", "priceText", "status", "note"];

/** The data as saved, without texts that are none. */
function freeData(data: Saved): CanvasNodeData {
  const isSound = ([name, value]: [string, unknown]) =>
    typeof value === "string" || !TEXT_FIELDS.includes(name);
  return Object.fromEntries(Object.entries(data).filter(isSound));
}

function textIn(value: unknown): string {
  return typeof value === "string" ? value : "";
}

function openViewport(saved: unknown): Pick<OpenedCanvas, "viewport" | "needsFit"> {
  const { x, y, zoom } = UNPOSITIONED;
  const isPositioned = isRecord(saved) && (saved.x !== x || saved.y !== y || saved.zoom !== zoom);
  if (!isPositioned) return { viewport: UNPOSITIONED, needsFit: true };
  return {
    viewport: {
      x: isFiniteNumber(saved.x) ? saved.x : x,
      y: isFiniteNumber(saved.y) ? saved.y : y,
      zoom: clampZoom(saved.zoom),
    },
    needsFit: false,
  };
}

/** Which saved edges are links, and which of the project's edges are hidden. */
function classifySavedEdges(
  savedEdges: unknown,
  isStructural: (id: string) => boolean,
): Pick<CanvasContent, "extraEdges" | "hiddenEdges"> {
  const links = new Map<string, CanvasEdge>();
  const hidden = new Set<string>();
  for (const edge of Array.isArray(savedEdges) ? savedEdges : []) {
    if (!isRecord(edge)) continue;
    const { id, from, to, label, weak } = edge;
    if (typeof id !== "string" || !id || typeof from !== "string" || typeof to !== "string")
      continue;
    if (label === HIDDEN_EDGE_LABEL) {
      if (isStructural(id)) hidden.add(id);
      continue;
    }
    // An edge that the project no longer has isn't a link that somebody drew.
    const wasStructural = typeof weak === "boolean";
    if (isStructural(id) || wasStructural || links.has(id)) continue;
    links.set(id, { id, from, to, ...(typeof label === "string" && { label }) });
  }
  return { extraEdges: [...links.values()], hiddenEdges: [...hidden] };
}

function serializeEdges({
  structuralEdges,
  weakEdges,
  extraEdges,
  hiddenEdges,
}: CanvasEdges): CanvasEdge[] {
  const hidden = new Set(hiddenEdges);
  const marked = (edge: CanvasEdge) =>
    hidden.has(edge.id) ? { ...edge, label: HIDDEN_EDGE_LABEL } : edge;
  return [...structuralEdges.map(marked), ...weakEdges.map(marked), ...extraEdges];
}

/** What is saved in the project. */
export function canvasDoc(canvas: CanvasContent): CanvasDoc {
  return {
    nodes: canvas.nodes.map((node) => {
      const collapsed = canvas.collapsed[node.id] === true;
      return node.collapsed === collapsed ? node : { ...node, collapsed };
    }),
    edges: serializeEdges(canvas),
    viewport: canvas.viewport,
  };
}
