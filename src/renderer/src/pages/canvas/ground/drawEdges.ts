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

/** Beyond so many lines only their run can be made out: hairlines are drawn several times as fast. */
const MOST_IN_DETAIL = 600;

/** The engine strokes a path of many curves slower than the same curves in parts. */
const CURVES_PER_STROKE = 50;

/** In world pixels: a triangle whose tip lies just beyond the line's end. */
const ARROW = { back: -6.125, tip: 0.875, half: 3.5 };

export interface EdgeDrawing {
  lines: readonly EdgeLine[];
  viewport: CanvasViewport;
  view: Size;
  selectedId: string | null;
  hoveredId: string | null;
  colors: GroundColors;
}

export function drawEdges(surface: Surface, drawing: EdgeDrawing): void {
  const { lines, viewport, selectedId, hoveredId, colors } = drawing;
  const isDetailed = lines.length <= MOST_IN_DETAIL;
  const stands = (line: EdgeLine) => line.id === selectedId || line.id === hoveredId;
  for (const kind of KINDS) {
    const look = LOOKS[kind];
    const alike = lines.filter((line) => line.kind === kind && !stands(line));
    stroke(surface, alike, drawing, {
      ...look,
      width: isDetailed ? look.width : 1 / devicePixelRatio,
      dash: isDetailed ? look.dash : undefined,
    });
    if (isDetailed) drawArrows(surface, alike, viewport);
  }
  for (const line of lines.filter(stands)) {
    const look = LOOKS[line.kind];
    if (line.id === hoveredId)
      stroke(surface, [line], drawing, { ...look, width: 8, opacity: 0.2 });
    const marked: Look =
      line.id === selectedId
        ? { color: "gold", width: 2.6, opacity: 1 }
        : { ...look, width: 2.4, opacity: 1 };
    stroke(surface, [line], drawing, marked);
    drawArrows(surface, [line], viewport);
  }
  surface.globalAlpha = 1;
  if (isDetailed) drawLabels(surface, lines, viewport, colors);
}

function stroke(
  surface: Surface,
  lines: readonly EdgeLine[],
  { viewport, view, colors }: EdgeDrawing,
  { color, width, opacity, dash = [] }: Look,
): void {
  surface.strokeStyle = colors[color];
  surface.fillStyle = colors[color];
  surface.globalAlpha = opacity;
  surface.lineWidth = width;
  surface.setLineDash(dash);
  for (let start = 0; start < lines.length; start += CURVES_PER_STROKE) {
    surface.beginPath();
    for (const line of lines.slice(start, start + CURVES_PER_STROKE)) {
      traceCurve(surface, curveOf(line, viewport), view);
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
