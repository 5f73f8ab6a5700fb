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

export function worldPointOnMap({ x, y }: Point, { scale, offsetX, offsetY }: MapScale): Point {
  return { x: (x - offsetX) / scale, y: (y - offsetY) / scale };
}
