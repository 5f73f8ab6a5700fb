import type { CanvasNode, CanvasViewport } from "../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import { computeBounds, type PlacedNode, type Size } from "./geometry.ts";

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

/** All nodes in the middle of the stage, as large as they can be. */
export function fittingViewport(nodes: readonly PlacedNode[], stage: Size): CanvasViewport {
  const bounds = computeBounds(nodes);
  const zoomFor = (side: "width" | "height") =>
    Math.max(SMALLEST_FIT_AREA[side], stage[side] - FIT_MARGIN[side]) / Math.max(1, bounds[side]);
  const zoom = clampZoom(Math.min(zoomFor("width"), zoomFor("height"), LARGEST_FIT_ZOOM));
  return {
    x: (stage.width - bounds.width * zoom) / 2 - bounds.minX * zoom,
    y: (stage.height - bounds.height * zoom) / 2 - bounds.minY * zoom,
    zoom,
  };
}

/** From here on cards can be read. */
const READABLE_ZOOM = 0.5;

/** Where a long work begins, to be read; null for one that the stage can show whole. */
export function beginningViewport(
  nodes: readonly PlacedNode[],
  stage: Size,
): CanvasViewport | null {
  const { minX, minY, width, height } = computeBounds(nodes);
  const isWhole =
    width * CANVAS_MIN_ZOOM <= stage.width && height * CANVAS_MIN_ZOOM <= stage.height;
  if (isWhole) return null;
  const zoom = Math.max(READABLE_ZOOM, Math.min(1, (stage.width - FIT_MARGIN.width) / width));
  const left = Math.max(FIT_MARGIN.width / 2, (stage.width - width * zoom) / 2);
  return { x: left - minX * zoom, y: FIT_MARGIN.height / 2 - minY * zoom, zoom };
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
