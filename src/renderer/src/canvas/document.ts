import { isFreeNodeType, isStructuralNodeType } from "../../../shared/canvas/nodeTypes.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import type {
  CanvasDoc,
  CanvasEdge,
  CanvasNode,
  CanvasNodeData,
  CanvasViewport,
  KeptCard,
} from "../../../shared/types/canvas.ts";
import type { Project, Scene } from "../../../shared/types/project.ts";
import { isInColumn } from "./columns.ts";
import { buildCanvasEdges, edgeIdOf } from "./edges.ts";
import { makeFreeNodeId } from "./freeNodes.ts";
import type { Point, Size } from "./geometry.ts";
import { layOut } from "./layout.ts";
import { type CanvasEdges, hasEdge } from "./links.ts";
import { buildCanvasViews, nodeIdOf } from "./projectViews.ts";
import { clampZoom, followNodes, isFitting, UNPOSITIONED } from "./viewport.ts";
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
  /** What changes took away, as it is offered. */
  kept: readonly KeptCard[];
  /** What else the document holds: a newer version may know it. */
  further: Saved;
}

interface OpenedCanvas extends CanvasContent {
  /** The view was never positioned. */
  needsFit: boolean;
  /** What is saved no longer goes with the project. */
  isOutdated: boolean;
}

type Saved = Readonly<Record<string, unknown>>;

/** Lays what is saved of a canvas over the project as it is now. */
export function openCanvas(project: Project): OpenedCanvas {
  const doc: Saved = isRecord(project.canvas) ? { ...project.canvas } : {};
  const { nodes: _, edges, ...further } = doc;
  const savedNodes = Array.isArray(doc.nodes) ? doc.nodes.filter(isRecord) : [];
  const savedEdges = Array.isArray(edges) ? edges.filter(isRecord) : [];
  const collapsed = Object.fromEntries(
    savedNodes.filter((node) => node.collapsed).map(({ id }) => [String(id), true]),
  );
  const structuralViews = buildCanvasViews(project, collapsed);
  const projectEdges = edgesOf(structuralViews, savedEdges);
  const savedById = new Map(savedNodes.map((node) => [node.id, node]));
  const known = [
    ...structuralViews.flatMap((view) => structuralNode(view, savedById.get(view.id)) ?? []),
    ...savedNodes.flatMap((node) => freeNode(node) ?? []),
  ];
  const nodes = layOut(structuralViews, known);
  const { viewport, needsFit } = openViewport(doc.viewport, savedNodes);
  const isKnown = new Set(known);
  const savedStructural = savedNodes.filter(({ type }) => !isFreeNodeType(type));
  const links = classifySavedEdges(savedEdges, (id) => isProjectEdge(projectEdges, id));
  return {
    structuralViews,
    views: rebuildViews(structuralViews, nodes, collapsed),
    nodes,
    collapsed,
    ...projectEdges,
    ...links,
    ...withLinksMoved(
      { ...links, kept: project.canvas?.kept?.toReversed() ?? [] },
      project,
      projectEdges,
    ),
    viewport: needsFit ? viewport : followNodes(viewport, known, nodes),
    further,
    needsFit,
    isOutdated:
      !Array.isArray(doc.nodes) ||
      savedStructural.length !== structuralViews.length ||
      nodes.some((node) => !isKnown.has(node)),
  };
}

type ProjectEdges = Pick<CanvasEdges, "structuralEdges" | "weakEdges">;

/** `known` are edges from before, some of them the project's: what else they hold stays. */
function edgesOf(views: readonly StructuralView[], known: readonly Saved[]): ProjectEdges {
  const knownById = new Map(known.map((edge) => [edge.id, edge]));
  const edges = buildCanvasEdges(views).map((edge) => {
    const { label: _, ...further } = knownById.get(edge.id) ?? {};
    return { ...further, ...edge };
  });
  return {
    structuralEdges: edges.filter(({ weak }) => !weak),
    weakEdges: edges.filter(({ weak }) => weak),
  };
}

function isProjectEdge({ structuralEdges, weakEdges }: ProjectEdges, id: string): boolean {
  return hasEdge(structuralEdges, id) || hasEdge(weakEdges, id);
}

/**
 * Where an episode was split again, links go on to the new scenes, and back as soon as the old ones are. One
 * without such a scene, or with another link in its place, waits where it is.
 */
function withLinksMoved(
  { extraEdges, kept }: Pick<CanvasContent, "extraEdges" | "kept">,
  project: Project,
  projectEdges: ProjectEdges,
): Pick<CanvasContent, "extraEdges" | "kept"> {
  const successors = sceneSuccessors(project);
  const moved = (links: readonly CanvasEdge[]): CanvasEdge[] => {
    const taken = new Set(links.map(({ from, to }) => edgeIdOf(from, to)));
    return links.map((link) => {
      const { drawn = { from: link.from, to: link.to } } = link;
      const endOf = (end: "from" | "to") =>
        successors.get(drawn[end]) ?? successors.get(link[end]) ?? link[end];
      const [from, to] = [endOf("from"), endOf("to")];
      const id = edgeIdOf(from, to);
      if (from === to || taken.has(id) || isProjectEdge(projectEdges, id)) return link;
      taken.add(id);
      return { ...link, id, from, to, drawn };
    });
  };
  return {
    extraEdges: moved(extraEdges),
    kept: kept.map((card) => ({ ...card, links: moved(card.links) })),
  };
}

/**
 * For the card of each scene that is there or was replaced, the one that stands for it now: of the same name,
 * else at the same place. The second scene there goes on to the second one.
 */
function sceneSuccessors({ volumes }: Project): Map<string, string> {
  const successors = new Map<string, string>();
  for (const { scenes, keptLists = [] } of volumes.flatMap(({ chapters }) => chapters)) {
    for (const list of [...keptLists.map((lists) => lists.scenes), scenes]) {
      for (const old of list) {
        const sameIn = (field: "id" | "title" | "location") => {
          const isSame = (scene: Scene) => scene[field] !== "" && scene[field] === old[field];
          const now = scenes.filter(isSame);
          return now[list.filter(isSame).indexOf(old)] ?? now.at(-1);
        };
        const scene = sameIn("id") ?? sameIn("title") ?? sameIn("location");
        if (scene) successors.set(nodeIdOf("scene", old.id), nodeIdOf("scene", scene.id));
      }
    }
  }
  return successors;
}

/**
 * What changes on an open canvas when its project has changed: new cards come, the others make room, and
 * the card in the middle of the stage stays there.
 */
export function followProject(
  canvas: CanvasContent,
  project: Project,
  stage?: Size,
): Omit<CanvasContent, "collapsed" | "hiddenEdges" | "further"> {
  const before = new Map(canvas.structuralViews.map((view) => [view.id, view]));
  const structuralViews = buildCanvasViews(project, canvas.collapsed).map((view) => {
    const known = before.get(view.id);
    return known && isSameCard(known, view) ? known : view;
  });
  const projectEdges = edgesOf(structuralViews, [...canvas.structuralEdges, ...canvas.weakEdges]);
  const nodes = layOut(structuralViews, canvas.nodes);
  const extraEdges = canvas.extraEdges.filter(({ id }) => !isProjectEdge(projectEdges, id));
  return {
    structuralViews,
    views: rebuildViews(structuralViews, nodes, canvas.collapsed),
    nodes,
    ...projectEdges,
    ...withLinksMoved({ extraEdges, kept: canvas.kept }, project, projectEdges),
    viewport: followNodes(canvas.viewport, canvas.nodes, nodes, stage),
  };
}

/** Its record is the same, and so is what it says of others. */
function isSameCard(a: StructuralView, b: StructuralView): boolean {
  return (
    a.entity === b.entity &&
    a.title === b.title &&
    a.subtitle === b.subtitle &&
    chapterOf(a) === chapterOf(b) &&
    a.meta.every(({ value }, place) => value === b.meta[place]?.value)
  );
}

const chapterOf = (view: StructuralView) => ("chapterTitle" in view ? view.chapterTitle : "");

function pointIn(value: unknown): Point | null {
  return isRecord(value) && isFiniteNumber(value.x) && isFiniteNumber(value.y)
    ? { x: value.x, y: value.y }
    : null;
}

function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value);
}

/** The node of a project's card, as it was saved; null for one without a place. */
function structuralNode(view: StructuralView, saved: Saved | undefined): CanvasNode | null {
  const place = pointIn(saved);
  if (!saved || !place) return null;
  const { id, type, refId, collapsed } = view;
  // Older files don't tell who placed a card.
  const placed = typeof saved.placed === "boolean" ? saved.placed : !isInColumn(type, place);
  const band =
    type === "chapter" ? (pointIn(saved.band) ?? (placed ? undefined : place)) : undefined;
  return { ...saved, id, type, refId, ...place, collapsed, placed, band };
}

/** Null for a node that isn't a free one. */
function freeNode(saved: Saved): CanvasNode | null {
  const { type, x, y, collapsed } = saved;
  if (!isFreeNodeType(type)) return null;
  const id = textIn(saved.id) || makeFreeNodeId();
  return {
    ...saved,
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

/** A view that only shows all that was there then is no place where somebody has worked. */
function openViewport(
  saved: unknown,
  savedNodes: readonly Saved[],
): Pick<OpenedCanvas, "viewport" | "needsFit"> {
  const { x, y, zoom } = UNPOSITIONED;
  const isPositioned = isRecord(saved) && (saved.x !== x || saved.y !== y || saved.zoom !== zoom);
  if (!isPositioned) return { viewport: UNPOSITIONED, needsFit: true };
  const viewport = {
    x: isFiniteNumber(saved.x) ? saved.x : x,
    y: isFiniteNumber(saved.y) ? saved.y : y,
    zoom: clampZoom(saved.zoom),
  };
  const cards = savedNodes.flatMap(({ type, ...node }) => {
    const place = pointIn(node);
    return place && (isFreeNodeType(type) || isStructuralNodeType(type)) ? { type, ...place } : [];
  });
  return { viewport, needsFit: isFitting(viewport, cards) };
}

/** Which saved edges are links, and which of the project's edges are hidden. */
function classifySavedEdges(
  savedEdges: readonly Saved[],
  isStructural: (id: string) => boolean,
): Pick<CanvasContent, "extraEdges" | "hiddenEdges"> {
  const links = new Map<string, CanvasEdge>();
  const hidden = new Set<string>();
  for (const { label, ...edge } of savedEdges) {
    const { id, from, to, weak } = edge;
    if (typeof id !== "string" || !id || typeof from !== "string" || typeof to !== "string")
      continue;
    if (label === HIDDEN_EDGE_LABEL) {
      if (isStructural(id)) hidden.add(id);
      continue;
    }
    // An edge that the project no longer has isn't a link that somebody drew.
    const wasStructural = typeof weak === "boolean";
    if (isStructural(id) || wasStructural || links.has(id)) continue;
    links.set(id, { ...edge, id, from, to, ...(typeof label === "string" && { label }) });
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
  const { viewport } = canvas.further;
  return {
    ...canvas.further,
    nodes: canvas.nodes.map((node) => {
      const collapsed = canvas.collapsed[node.id] === true;
      return node.collapsed === collapsed ? node : { ...node, collapsed };
    }),
    edges: serializeEdges(canvas),
    viewport: { ...(isRecord(viewport) && viewport), ...canvas.viewport },
    kept: canvas.kept.toReversed(),
  };
}
