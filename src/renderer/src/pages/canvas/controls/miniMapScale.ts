import type { CanvasBounds, Point, Size } from "../../../canvas/geometry.ts";

export const MAP_SIZE: Size = { width: 184, height: 116 };
const MARGIN = 10;

/** How the world is drawn on the mini map: the nodes begin at its corner and fill it one way. */
export interface MapScale {
  scale: number;
  offsetX: number;
  offsetY: number;
}

export function mapScale({ minX, minY, width, height }: CanvasBounds): MapScale {
  const scale = Math.min(
    (MAP_SIZE.width - 2 * MARGIN) / Math.max(width, 1),
    (MAP_SIZE.height - 2 * MARGIN) / Math.max(height, 1),
  );
  return { scale, offsetX: MARGIN - minX * scale, offsetY: MARGIN - minY * scale };
}

/** Beside the nodes there is nothing to go to: the nearest point of their box stands for it. */
export function worldPointOnMap({ x, y }: Point, bounds: CanvasBounds): Point {
  const { scale, offsetX, offsetY } = mapScale(bounds);
  const within = (value: number, low: number, high: number) => Math.max(low, Math.min(high, value));
  return {
    x: within((x - offsetX) / scale, bounds.minX, bounds.maxX),
    y: within((y - offsetY) / scale, bounds.minY, bounds.maxY),
  };
}
