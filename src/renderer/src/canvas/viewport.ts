import { isStructuralNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasNode, CanvasViewport } from "../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import {
  type CanvasBounds,
  computeBounds,
  type PlacedNode,
  type Point,
  type Size,
} from "./geometry.ts";

export const CANVAS_MIN_ZOOM = 0.1;
export const CANVAS_MAX_ZOOM = 2.5;

/** Its very values say that the canvas was never positioned. */
export const UNPOSITIONED: CanvasViewport = { x: 0, y: 0, zoom: 1 };

const FIT_MARGIN = { width: 2 * 96, height: 2 * 88 };
const SMALLEST_FIT_AREA: Size = { width: 160, height: 120 };
const LARGEST_FIT_ZOOM = 1.25;

export function clampZoom(zoom: unknown): number {
  if (typeof zoom !== "number" || !Number.isFinite(zoom)) return 1;
  return Math.max(CANVAS_MIN_ZOOM, Math.min(CANVAS_MAX_ZOOM, zoom));
}

/** Below it a card shows its name alone, in large letters. */
export const NAMES_ALONE_BELOW = 0.4;
/** Down to here the names can still be taken in at a glance. */
export const OVERVIEW_ZOOM = 0.25;
/** From here on the whole cards can be read. */
const READABLE_ZOOM = 0.6;

/** At which all nodes fit into the stage, however small they get. */
function fittingZoom({ width, height }: Size, stage: Size): number {
  const zoomFor = (room: number, least: number, length: number) =>
    Math.max(least, room) / Math.max(1, length);
  return Math.min(
    zoomFor(stage.width - FIT_MARGIN.width, SMALLEST_FIT_AREA.width, width),
    zoomFor(stage.height - FIT_MARGIN.height, SMALLEST_FIT_AREA.height, height),
    LARGEST_FIT_ZOOM,
  );
}

function centredOn(bounds: CanvasBounds, stage: Size, zoom: number): CanvasViewport {
  return {
    x: (stage.width - bounds.width * zoom) / 2 - bounds.minX * zoom,
    y: (stage.height - bounds.height * zoom) / 2 - bounds.minY * zoom,
    zoom,
  };
}

/**
 * All nodes in the middle of the stage, as large as they can be. Of a work too long for that, the part
 * around a card.
 */
export function fittingViewport(
  nodes: readonly PlacedNode[],
  stage: Size,
  card: PlacedNode,
): CanvasViewport {
  const bounds = computeBounds(nodes);
  const zoom = fittingZoom(bounds, stage);
  return zoom < CANVAS_MIN_ZOOM
    ? viewAround(card, nodes, bounds, stage)
    : centredOn(bounds, stage, zoom);
}

/** The project's columns stand in the middle if there is room for them, else the card does. */
function viewAround(
  card: PlacedNode,
  nodes: readonly PlacedNode[],
  { minY }: CanvasBounds,
  stage: Size,
): CanvasViewport {
  const zoom = OVERVIEW_ZOOM;
  const columns = computeBounds(nodes.filter(({ type }) => isStructuralNodeType(type)));
  const hasRoom = columns.width > 0 && columns.width * zoom <= stage.width - FIT_MARGIN.width;
  const onCard = centredOn(computeBounds([card]), stage, zoom);
  return {
    x: hasRoom ? centredOn(columns, stage, zoom).x : onCard.x,
    y: Math.min(onCard.y, FIT_MARGIN.height / 2 - minY * zoom),
    zoom,
  };
}

/** All nodes if their names can be read then, else where the work begins: below what is covered. */
export function firstViewport(
  nodes: readonly PlacedNode[],
  { width, height }: Size,
  covered = 0,
): CanvasViewport {
  const view = firstViewOn({ width, height: height - covered }, nodes);
  return { ...view, y: view.y + covered };
}

function firstViewOn(stage: Size, nodes: readonly PlacedNode[]): CanvasViewport {
  const bounds = computeBounds(nodes);
  const zoom = fittingZoom(bounds, stage);
  if (zoom < OVERVIEW_ZOOM) return viewFrom(beginningOf(nodes), bounds, stage);
  // Between names in large letters and cards that can be read there is nothing to see.
  const isBetween = zoom >= NAMES_ALONE_BELOW && zoom < READABLE_ZOOM;
  return centredOn(bounds, stage, isBetween ? NAMES_ALONE_BELOW - 0.01 : zoom);
}

function beginningOf(nodes: readonly PlacedNode[]): PlacedNode | undefined {
  const topmost = () => nodes.reduce((top, node) => (node.y < top.y ? node : top));
  return nodes.find(({ type }) => type === "chapter") ?? (nodes.length > 0 ? topmost() : undefined);
}

/** The work from this card on, in its whole width if there is room for that. */
function viewFrom(start: Point | undefined, bounds: CanvasBounds, stage: Size): CanvasViewport {
  const { x, y } = start ?? { x: 0, y: 0 };
  const zoom = OVERVIEW_ZOOM;
  const isWide = bounds.width * zoom > stage.width - FIT_MARGIN.width;
  return {
    x: isWide ? FIT_MARGIN.width / 2 - x * zoom : centredOn(bounds, stage, zoom).x,
    y: FIT_MARGIN.height / 2 - y * zoom,
    zoom,
  };
}

/** Whether the view is the one that shows all nodes, on whatever stage it was made for. */
export function isFitting({ x, y, zoom }: CanvasViewport, nodes: readonly PlacedNode[]): boolean {
  const { minX, minY, width, height } = computeBounds(nodes);
  const stage = {
    width: 2 * (x + minX * zoom) + width * zoom,
    height: 2 * (y + minY * zoom) + height * zoom,
  };
  const isStage =
    stage.width > 400 && stage.width < 4000 && stage.height > 250 && stage.height < 2200;
  const fitting = clampZoom(fittingZoom({ width, height }, stage));
  return nodes.length > 0 && isStage && Math.abs(fitting - zoom) < 1e-6;
}

/** For a view that is changed before its stage is there. */
const USUAL_STAGE: Size = { width: 1180, height: 560 };

/** The point of the world in the middle of the stage. */
export function middleOf({ x, y, zoom }: CanvasViewport, stage = USUAL_STAGE): Point {
  return { x: (stage.width / 2 - x) / zoom, y: (stage.height / 2 - y) / zoom };
}

export function nearestNode<T extends PlacedNode>(nodes: readonly T[], { x, y }: Point): T | null {
  let nearest: T | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const node of nodes) {
    const distance = Math.hypot(
      node.x + NODE_WIDTH[node.type] / 2 - x,
      node.y + NODE_HEIGHT[node.type] / 2 - y,
    );
    if (distance >= least) continue;
    nearest = node;
    least = distance;
  }
  return nearest;
}

/** After nodes have moved: the one in the middle of the stage stays where it was seen. */
export function followNodes(
  viewport: CanvasViewport,
  before: readonly CanvasNode[],
  after: readonly CanvasNode[],
  stage?: Size,
): CanvasViewport {
  const { x, y, zoom } = viewport;
  const now = new Map(after.map((node) => [node.id, node]));
  const staying = before.filter(({ id }) => now.has(id));
  const nearest = nearestNode(staying, middleOf(viewport, stage));
  const moved = nearest && now.get(nearest.id);
  if (!moved || (moved.x === nearest.x && moved.y === nearest.y)) return viewport;
  return { x: x - (moved.x - nearest.x) * zoom, y: y - (moved.y - nearest.y) * zoom, zoom };
}

/** The node's centre in the middle of the stage. */
export function centredViewport(node: CanvasNode, stage: Size, wantedZoom: number): CanvasViewport {
  const zoom = clampZoom(wantedZoom);
  return {
    x: stage.width / 2 - (node.x + NODE_WIDTH[node.type] / 2) * zoom,
    y: stage.height / 2 - (node.y + NODE_HEIGHT[node.type] / 2) * zoom,
    zoom,
  };
}
