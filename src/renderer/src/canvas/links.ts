import type { CanvasEdge, CanvasNode } from "../../../shared/types/canvas.ts";
import { edgeIdOf } from "./edges.ts";

/** The label of a link that the creator draws without one. */
export const EDGE_LINK_LABEL = "引用";

export interface CanvasEdges {
  /** Chapter to scene, scene to shot. */
  structuralEdges: readonly CanvasEdge[];
  /** Character to where it appears. */
  weakEdges: readonly CanvasEdge[];
  /** Links of the creator and the assistant. */
  extraEdges: readonly CanvasEdge[];
  /** Ids of edges of the first two kinds that were deleted. */
  hiddenEdges: readonly string[];
}

export type CanvasLinkCheck =
  { ok: true; id: string } | { ok: false; id: string; reason: "missing" | "self" | "duplicate" };

export function checkCanvasLink({
  nodes,
  structuralEdges,
  weakEdges,
  extraEdges,
  from,
  to,
}: Omit<CanvasEdges, "hiddenEdges"> & {
  nodes: readonly CanvasNode[];
  from: string;
  to: string;
}): CanvasLinkCheck {
  const isThere = (id: string) => nodes.some((node) => node.id === id);
  if (!isThere(from) || !isThere(to)) return { ok: false, id: "", reason: "missing" };
  if (from === to) return { ok: false, id: "", reason: "self" };
  const id = edgeIdOf(from, to);
  const isDrawn = [structuralEdges, weakEdges, extraEdges].some((edges) => hasEdge(edges, id));
  return isDrawn ? { ok: false, id, reason: "duplicate" } : { ok: true, id };
}

export interface CanvasEdgeDeletion extends Pick<CanvasEdges, "extraEdges" | "hiddenEdges"> {
  /** Whether anything was deleted or hidden. */
  removed: boolean;
  structural: boolean;
}

/** A link goes; an edge that follows from the project can only be hidden. */
export function deleteCanvasEdge(
  { structuralEdges, weakEdges, extraEdges, hiddenEdges }: CanvasEdges,
  id: string,
): CanvasEdgeDeletion {
  if (hasEdge(extraEdges, id)) {
    const others = extraEdges.filter((edge) => edge.id !== id);
    return { extraEdges: others, hiddenEdges, removed: true, structural: false };
  }
  const structural = hasEdge(structuralEdges, id) || hasEdge(weakEdges, id);
  const isNew = structural && !hiddenEdges.includes(id);
  return {
    extraEdges,
    hiddenEdges: isNew ? [...hiddenEdges, id] : hiddenEdges,
    removed: structural,
    structural,
  };
}

/** A list of edges is replaced when it changes, so its ids are gathered once. */
const idsOf = new WeakMap<readonly CanvasEdge[], Set<string>>();

export function hasEdge(edges: readonly CanvasEdge[], id: string): boolean {
  let ids = idsOf.get(edges);
  if (!ids) {
    ids = new Set(edges.map((edge) => edge.id));
    idsOf.set(edges, ids);
  }
  return ids.has(id);
}

let lastVisible: { of: CanvasEdges; edges: CanvasEdge[] } | null = null;

/** Every edge that isn't hidden; the same list until one of them changes. */
export function visibleEdgesOf(of: CanvasEdges): CanvasEdge[] {
  const fields = ["structuralEdges", "weakEdges", "extraEdges", "hiddenEdges"] as const;
  const known = lastVisible;
  if (known && fields.every((field) => known.of[field] === of[field])) return known.edges;
  const hidden = new Set(of.hiddenEdges);
  const edges = [of.structuralEdges, of.weakEdges, of.extraEdges]
    .flat()
    .filter(({ id }) => !hidden.has(id));
  lastVisible = { of, edges };
  return edges;
}
