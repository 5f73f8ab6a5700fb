import type { Point, Size } from "../../../canvas/geometry.ts";

/** A cubic curve: its start, the two points that bend it, its end; x before y. */
export type Curve = readonly [
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  x3: number,
  y3: number,
];

/** The curve never leaves the box around its four points. */
function touches(
  [x0, y0, x1, y1, x2, y2, x3, y3]: Curve,
  left: number,
  top: number,
  right: number,
  bottom: number,
): boolean {
  return (
    Math.min(x0, x1, x2, x3) <= right &&
    Math.max(x0, x1, x2, x3) >= left &&
    Math.min(y0, y1, y2, y3) <= bottom &&
    Math.max(y0, y1, y2, y3) >= top
  );
}

function extentOf([x0, y0, x1, y1, x2, y2, x3, y3]: Curve): number {
  const width = Math.max(x0, x1, x2, x3) - Math.min(x0, x1, x2, x3);
  const height = Math.max(y0, y1, y2, y3) - Math.min(y0, y1, y2, y3);
  return Math.max(width, height);
}

function halvesOf([x0, y0, x1, y1, x2, y2, x3, y3]: Curve): [Curve, Curve] {
  const [xa, ya, xb, yb] = [(x0 + x1) / 2, (y0 + y1) / 2, (x1 + x2) / 2, (y1 + y2) / 2];
  const [xc, yc] = [(x2 + x3) / 2, (y2 + y3) / 2];
  const [xd, yd, xe, ye] = [(xa + xb) / 2, (ya + yb) / 2, (xb + xc) / 2, (yb + yc) / 2];
  const [x, y] = [(xd + xe) / 2, (yd + ye) / 2];
  return [
    [x0, y0, xa, ya, xd, yd, x, y],
    [x, y, xe, ye, xc, yc, x3, y3],
  ];
}

/**
 * Adds what can be seen of the curve to the path. A long one is cut into pieces, and those outside the
 * view are left out: the engine would dash and stroke them too.
 */
export function traceCurve(
  path: Pick<CanvasPath, "moveTo" | "bezierCurveTo">,
  curve: Curve,
  view: Size,
): void {
  if (!touches(curve, 0, 0, view.width, view.height)) return;
  if (extentOf(curve) > 2 * Math.max(view.width, view.height)) {
    for (const half of halvesOf(curve)) traceCurve(path, half, view);
    return;
  }
  const [x0, y0, x1, y1, x2, y2, x3, y3] = curve;
  path.moveTo(x0, y0);
  path.bezierCurveTo(x1, y1, x2, y2, x3, y3);
}

/** So short a piece counts as one point. */
const PRECISION = 3;

export function isNearCurve(curve: Curve, { x, y }: Point, distance: number): boolean {
  if (!touches(curve, x - distance, y - distance, x + distance, y + distance)) return false;
  return (
    extentOf(curve) <= PRECISION ||
    halvesOf(curve).some((half) => isNearCurve(half, { x, y }, distance))
  );
}
