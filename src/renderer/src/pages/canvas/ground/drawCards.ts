import type { CanvasNode, CanvasViewport } from "../../../../../shared/types/canvas.ts";
import { COLLAPSED_HEIGHT, NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import type { Size } from "../../../canvas/geometry.ts";
import type { CollapsedFlags } from "../../../canvas/viewTypes.ts";
import type { GroundColors } from "./groundColors.ts";

/** Up to this zoom a card is a spot in its tone, as on the mini map. */
const FAR_OUT = 0.25;

interface CardDrawing {
  nodes: readonly CanvasNode[];
  isWanted: (node: CanvasNode) => boolean;
  collapsed: CollapsedFlags;
  viewport: CanvasViewport;
  view: Size;
  colors: GroundColors;
}

/** Cards without their words: those too small to read, and those whose element isn't there yet. */
export function drawCards(
  surface: CanvasRenderingContext2D,
  { nodes, isWanted, collapsed, viewport, view, colors }: CardDrawing,
): void {
  const { x, y, zoom } = viewport;
  for (const node of nodes) {
    const { id, type } = node;
    const left = x + node.x * zoom;
    const top = y + node.y * zoom;
    const width = NODE_WIDTH[type] * zoom;
    const height = (collapsed[id] ? COLLAPSED_HEIGHT : NODE_HEIGHT[type]) * zoom;
    if (left > view.width || top > view.height || left + width < 0 || top + height < 0) continue;
    if (!isWanted(node)) continue;
    if (zoom <= FAR_OUT) {
      surface.fillStyle = colors.spots[type];
      surface.fillRect(left, top, width, height);
      continue;
    }
    surface.fillStyle = colors.border;
    surface.fillRect(left - 1, top - 1, width + 2, height + 2);
    surface.fillStyle = colors.card;
    surface.fillRect(left, top, width, height);
    surface.fillStyle = colors.tones[type];
    surface.fillRect(left, top, width, 3 * zoom);
  }
}
