import type { CanvasViewport } from "../../../../../shared/types/canvas.ts";
import type { Size } from "../../../canvas/geometry.ts";
import type { GroundColors } from "./groundColors.ts";

/** Far out the pattern is drawn twice as large, again and again: it never turns into a grey. */
const SMALLEST_SCALE = 0.6;

interface SkyMark {
  /** Repeats after so much. */
  tile: Size;
  x: number;
  y: number;
  size: number;
  color: "border" | "brand" | "gold" | "faint";
  opacity: number;
}

const DOTS: SkyMark = {
  tile: { width: 28, height: 28 },
  x: 14,
  y: 14,
  size: 2,
  color: "border",
  opacity: 0.55,
};
const STAR = { tile: { width: 640, height: 600 }, size: 2.6, opacity: 0.3 };
const MARKS: readonly SkyMark[] = [
  DOTS,
  { ...STAR, x: 90, y: 70, color: "brand" },
  { ...STAR, x: 410, y: 240, color: "gold" },
  { ...STAR, x: 250, y: 420, color: "faint" },
  { ...STAR, x: 560, y: 520, color: "brand" },
];

/** Dots and stars that repeat for ever, move with the view and fade towards the stage's corners. */
export function drawSky(
  surface: CanvasRenderingContext2D,
  { x, y, zoom }: CanvasViewport,
  view: Size,
  colors: GroundColors,
): void {
  let scale = zoom;
  while (scale < SMALLEST_SCALE) scale *= 2;
  for (const mark of MARKS) {
    const [width, height] = [mark.tile.width * scale, mark.tile.height * scale];
    const firstLeft = startOf(x + mark.x * scale, width);
    const firstTop = startOf(y + mark.y * scale, height);
    const size = mark.size * scale;
    surface.fillStyle = colors[mark.color];
    for (let top = firstTop; top < view.height; top += height) {
      for (let left = firstLeft; left < view.width; left += width) {
        surface.globalAlpha = mark.opacity * (1 - shadeAt(left / view.width, top / view.height));
        surface.fillRect(left, top, size, size);
      }
    }
  }
  surface.globalAlpha = 1;
}

/** The first place before the stage's edge, of those that repeat with this step. */
function startOf(place: number, step: number): number {
  return (place % step) - step;
}

/** None in the middle, most in the corners. */
function shadeAt(x: number, y: number): number {
  const distance = Math.hypot(x - 0.5, y - 0.45) * Math.SQRT2;
  return 0.8 * Math.min(1, Math.max(0, (distance - 0.55) / 0.45));
}
