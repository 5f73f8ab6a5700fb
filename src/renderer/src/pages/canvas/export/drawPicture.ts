/*
 * Paints edges and cards onto a 2D surface that the caller has scaled and placed. `drawPicture`
 * finds nodes and views by id and strokes the edges first, so that the cards cover them;
 * `drawCard` then fills in each card from its node and view. Between shapes the work pauses now
 * and then, so the picture is complete only once the promise resolves.
 */
import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import type { CanvasEdge, CanvasNode } from "../../../../../shared/types/canvas.ts";
import { edgePath } from "../../../canvas/geometry.ts";
import type { CanvasNodeView } from "../../../canvas/viewTypes.ts";
import { toneColor } from "../toneColor.ts";
import { ellipsizeText, roundRectPath, wrapTextLines } from "./drawing.ts";
import type { PictureColors } from "./pictureColors.ts";

export interface PictureContent {
  nodes: readonly CanvasNode[];
  views: readonly CanvasNodeView[];
  edges: readonly CanvasEdge[];
}

const PADDING = 14;
const SUMMARY_LINES = 3;
const SUMMARY_LINE_HEIGHT = 15;

/** Then the window answers again: the engine paints after the fact, and takes longer than this code. */
const SHAPES_AT_ONCE = 100;

/** Draws edges and then cards in world pixels, each in the order given. */
export async function drawPicture(
  surface: CanvasRenderingContext2D,
  { nodes, views, edges }: PictureContent,
  colors: PictureColors,
): Promise<void> {
  // Counted across both loops: after 60 edges the first pause comes with the 40th card.
  let drawn = 0;
  const rest = async () => {
    drawn += 1;
    if (drawn % SHAPES_AT_ONCE === 0) await new Promise((resolve) => setTimeout(resolve));
  };
  const nodeById = new Map(nodes.map((node) => [node.id, node]));
  const viewById = new Map(views.map((view) => [view.id, view]));
  for (const { from, to, weak } of edges) {
    const [source, target] = [nodeById.get(from), nodeById.get(to)];
    // An edge is left out unless both of its ends are among the nodes.
    if (!source || !target) continue;
    surface.strokeStyle = weak ? colors.weakEdge : colors.edge;
    surface.globalAlpha = weak ? 0.32 : 0.62;
    surface.lineWidth = weak ? 1 : 1.5;
    surface.stroke(new Path2D(edgePath(source, target)));
    await rest();
  }
  // The last edge leaves its opacity behind, which would make the cards translucent.
  surface.globalAlpha = 1;
  // A canvas ignores a font without a family and keeps the previous one, hence the fallback.
  const font = getComputedStyle(document.body).fontFamily || "sans-serif";
  for (const node of nodes) {
    const view = viewById.get(node.id);
    // The position comes from the node, texts and size from the view; without a view there is no
    // card, though its edges are drawn.
    if (view) drawCard(surface, node, view, colors, font);
    await rest();
  }
}

function drawCard(
  surface: CanvasRenderingContext2D,
  { type, x, y }: CanvasNode,
  { title, subtitle, body, badge, prompt, width, height }: CanvasNodeView,
  colors: PictureColors,
  fontFamily: string,
): void {
  const tone = toneColor(type);
  const textWidth = width - 2 * PADDING;
  /** Puts the text's top left corner at a point of the card. */
  const write = (text: string, left: number, top: number) =>
    surface.fillText(text, x + left, y + top);
  // Has to come before measuring as well as writing: `ellipsizeText` and `wrapTextLines` measure
  // in the current font.
  const use = (font: string, color: string) => {
    surface.font = `${font} ${fontFamily}`;
    surface.fillStyle = color;
  };
  // By default `fillText` takes the height of the baseline, and the text would stand above its
  // point.
  surface.textBaseline = "top";

  roundRectPath(surface, x, y, width, height, 14);
  surface.fillStyle = colors.surface;
  surface.fill();
  surface.strokeStyle = colors.border;
  surface.lineWidth = 1;
  surface.stroke();
  roundRectPath(surface, x, y, width, 4, 2);
  surface.fillStyle = tone;
  surface.fill();

  use("600 10px", tone);
  write(CANVAS_TYPE_TEXT[type], PADDING, 14);
  write(badge.text, PADDING, height - 20);

  use("700 14px", colors.text);
  write(ellipsizeText(surface, title, textWidth), PADDING, 30);

  use("400 11px", colors.summary);
  // Leaving out empty parts avoids a separator with nothing beside it.
  const summary = [subtitle, body].filter(Boolean).join(" · ");
  // `place` counts from 0, so the three possible lines begin at 52, 67 and 82.
  for (const [place, line] of wrapTextLines(surface, summary, textWidth, SUMMARY_LINES).entries()) {
    write(line, PADDING, 52 + SUMMARY_LINE_HEIGHT * place);
  }

  if (prompt) {
    use("400 9px", colors.promptMark);
    write("prompt ✓", width - 60, height - 20);
  }
}
