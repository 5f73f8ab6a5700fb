import type { CanvasViewport } from "../../../../../shared/types/canvas.ts";
import type { Size } from "../../../canvas/geometry.ts";
import { traceCurve } from "./curve.ts";
import { drawLabels } from "./drawLabels.ts";
import { curveOf, type EdgeKind, type EdgeLine } from "./edgeLines.ts";
import type { GroundColors } from "./groundColors.ts";

type Surface = CanvasRenderingContext2D;

interface Look {
  color: "gold" | "brand";
  width: number;
  opacity: number;
  dash?: number[];
}

const LOOKS: Record<EdgeKind, Look> = {
  weak: { color: "brand", width: 1, opacity: 0.7, dash: [4, 6] },
  plain: { color: "gold", width: 1.5, opacity: 0.6 },
  link: { color: "brand", width: 1.8, opacity: 0.95 },
};
const KINDS: readonly EdgeKind[] = ["weak", "plain", "link"];

/** Far out a character's lines lie close together: they fade, so that the tree can be read. */
function lookOf(kind: EdgeKind, { zoom }: CanvasViewport): Look {
  const look = LOOKS[kind];
  if (kind !== "weak") return look;
  return { ...look, opacity: Math.max(0.3, Math.min(look.opacity, 1.2 * zoom)) };
}

/** Among so many nobody sees the bend of a line this short, in stage pixels. */
const STRAIGHT = 40;

/** The engine strokes a path of many curves slower than the same curves in parts. */
const CURVES_PER_STROKE = 50;

/** In world pixels: a triangle whose tip lies just beyond the line's end. */
const ARROW = { back: -6.125, tip: 0.875, half: 3.5 };

export interface EdgeDrawing {
  lines: readonly EdgeLine[];
  /** Those of the lines that are drawn in detail. */
  distinct: readonly EdgeLine[];
  viewport: CanvasViewport;
  view: Size;
  selectedId: string | null;
  hoveredId: string | null;
  colors: GroundColors;
}

export function drawEdges(surface: Surface, drawing: EdgeDrawing): void {
  const { lines, distinct, viewport, selectedId, hoveredId, colors } = drawing;
  if (distinct.length < lines.length) drawHairlines(surface, drawing);
  for (const kind of KINDS) {
    const alike = distinct.filter((line) => line.kind === kind);
    stroke(surface, alike, drawing, lookOf(kind, viewport));
    drawArrows(surface, alike, viewport);
  }
  for (const line of lines) {
    if (line.id !== selectedId && line.id !== hoveredId) continue;
    const look = LOOKS[line.kind];
    if (line.id === hoveredId) {
      stroke(surface, [line], drawing, { ...look, width: 8, opacity: 0.2 });
    }
    const marked: Look =
      line.id === selectedId
        ? { color: "gold", width: 2.6, opacity: 1 }
        : { ...look, width: 2.4, opacity: 1 };
    stroke(surface, [line], drawing, marked);
    drawArrows(surface, [line], viewport);
  }
  surface.globalAlpha = 1;
  drawLabels(surface, distinct, viewport, colors);
}

/** Begins to draw lines of this look. */
function take(surface: Surface, look: Look, colors: GroundColors): void {
  surface.strokeStyle = colors[look.color];
  surface.fillStyle = colors[look.color];
  surface.globalAlpha = look.opacity;
  surface.lineWidth = look.width;
  surface.setLineDash(look.dash ?? []);
  surface.beginPath();
}

function stroke(
  surface: Surface,
  lines: readonly EdgeLine[],
  { viewport, view, colors }: EdgeDrawing,
  look: Look,
): void {
  take(surface, look, colors);
  for (const line of lines) traceCurve(surface, curveOf(line, viewport), view);
  surface.stroke();
}

/**
 * Of thousands of lines only their run can be made out, and hairlines are drawn several times as fast.
 * Nothing is made for any of them, for this happens in every frame.
 */
function drawHairlines(surface: Surface, { lines, viewport, view, colors }: EdgeDrawing): void {
  const { x, y, zoom } = viewport;
  for (const kind of KINDS) {
    take(surface, { ...lookOf(kind, viewport), width: 1 / devicePixelRatio, dash: [] }, colors);
    let count = 0;
    for (const line of lines) {
      if (line.kind !== kind) continue;
      const [width, height] = [line.endX - line.startX, line.endY - line.startY];
      if (Math.max(Math.abs(width), Math.abs(height)) * zoom < STRAIGHT) {
        surface.moveTo(x + line.startX * zoom, y + line.startY * zoom);
        surface.lineTo(x + line.endX * zoom, y + line.endY * zoom);
      } else traceCurve(surface, curveOf(line, viewport), view);
      count += 1;
      if (count % CURVES_PER_STROKE > 0) continue;
      surface.stroke();
      surface.beginPath();
    }
    surface.stroke();
  }
}

/** In the colour of the lines drawn last: every line arrives from the left. */
function drawArrows(
  surface: Surface,
  lines: readonly EdgeLine[],
  { x, y, zoom }: CanvasViewport,
): void {
  surface.beginPath();
  for (const { endX, endY } of lines) {
    const [left, middle] = [x + (endX + ARROW.back) * zoom, y + endY * zoom];
    surface.moveTo(left, middle - ARROW.half * zoom);
    surface.lineTo(x + (endX + ARROW.tip) * zoom, middle);
    surface.lineTo(left, middle + ARROW.half * zoom);
  }
  surface.fill();
}
