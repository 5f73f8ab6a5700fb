import { NODE_HEIGHT } from "../../../canvas/cardSizes.ts";
import { nodeScreenRect, type Point } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { clampZoom } from "../../../canvas/viewport.ts";
import { freeStage, uncoveredRooms } from "./freeStage.ts";
import { worldPointOf } from "./stagePoint.ts";
import { stageSize } from "./stageSize.ts";
import { tellStep } from "./tellStep.ts";

/** The point of the world that lies there stays there. */
function zoomAround(point: Point, factor: number): void {
  const { viewport, setViewport } = useCanvas.getState();
  const zoom = clampZoom(viewport.zoom * factor);
  const scale = zoom / viewport.zoom;
  setViewport({
    x: point.x - (point.x - viewport.x) * scale,
    y: point.y - (point.y - viewport.y) * scale,
    zoom,
  });
}

const ZOOM_PER_WHEEL_PIXEL = 0.0015;

export function zoomByWheel(pointer: Point, deltaY: number): void {
  zoomAround(pointer, Math.exp(-deltaY * ZOOM_PER_WHEEL_PIXEL));
}

/** As the zoom bar's buttons do: the middle of the stage stays. */
export function zoomCentered(factor: number): void {
  const { width, height } = stageSize.getState();
  zoomAround({ x: width / 2, y: height / 2 }, factor);
}

export function fitView(): void {
  useCanvas.getState().fitView(freeStage());
}

/** In a work too long to be fitted, the view stays at this point of the stage. */
export function fitViewAt(point: Point): void {
  useCanvas.getState().fitView(freeStage(), worldPointOf(point));
}

export function relayout(): void {
  const step = useCanvas.getState().relayout();
  if (step) tellStep("结构节点已重新布局", step);
}

export function relayoutAndFit(): void {
  relayout();
  setTimeout(fitView, 30);
}

export function focusNode(nodeId: string, zoom?: number): void {
  useCanvas.getState().focusNode(nodeId, freeStage(), zoom);
}

const REVEALED_MARGIN = 24;
/** What the line about pointer and keys takes of the stage's upper end, with a margin. */
const COVERED_BY_HINT = 48;

/** Moves the view as far as it takes to see the whole card. */
export function revealNode(nodeId: string): void {
  const { nodes, viewport, setViewport } = useCanvas.getState();
  const node = nodes.find(({ id }) => id === nodeId);
  if (!node) return;
  const card = nodeScreenRect(node, NODE_HEIGHT[node.type], viewport);
  const shift = (start: number, length: number, least: number, room: number) =>
    Math.max(least - start, Math.min(0, room - REVEALED_MARGIN - start - length));
  const moves = uncoveredRooms().map(({ width, height }) => {
    const x = shift(card.x, card.width, REVEALED_MARGIN, width);
    const y = shift(card.y, card.height, COVERED_BY_HINT, height);
    const isWhole = card.x + x + card.width <= width && card.y + y + card.height <= height;
    return { x, y, way: isWhole ? Math.hypot(x, y) : Infinity };
  });
  const { x, y } = moves.reduce((best, move) => (move.way < best.way ? move : best));
  if (x !== 0 || y !== 0) setViewport({ x: viewport.x + x, y: viewport.y + y });
}

/** The card one works on doesn't stay under the panel that has just opened. */
export function uncoverSelected(): void {
  const { nodes, viewport, selectedId } = useCanvas.getState();
  const node = nodes.find(({ id }) => id === selectedId);
  if (!node) return;
  const card = nodeScreenRect(node, NODE_HEIGHT[node.type], viewport);
  const stage = stageSize.getState();
  const isInView =
    card.x < stage.width &&
    card.y < stage.height &&
    card.x + card.width > 0 &&
    card.y + card.height > 0;
  if (isInView) revealNode(node.id);
}

/** Brings a point of the world to the middle of the stage. */
export function centreOn({ x, y }: Point): void {
  const { width, height } = freeStage();
  const { viewport, setViewport } = useCanvas.getState();
  setViewport({ x: width / 2 - x * viewport.zoom, y: height / 2 - y * viewport.zoom });
}
