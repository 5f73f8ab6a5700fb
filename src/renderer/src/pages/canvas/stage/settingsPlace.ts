import type { CanvasNodeType, CanvasViewport } from "../../../../../shared/types/canvas.ts";
import { nodeScreenRect, type Point, type Size } from "../../../canvas/geometry.ts";

/** All in stage pixels. */
export const NODE_SETTINGS_WIDTH = 392;
/** Between the panel and the stage's edges. */
export const NODE_SETTINGS_MARGIN = 8;
/** A panel that needs more room and has less than this moves to the stage's side, beside its card. */
const LEAST_HEIGHT = 260;
/** Where it would cover its card there it stays above or below it, and scrolls, down to this height. */
const SMALLEST_HEIGHT = 140;
/** From this width on the standard width counts. */
export const NODE_SETTINGS_MIN_WIDTH = 360;
export const NODE_SETTINGS_MAX_WIDTH = 420;

const HEIGHTS: Partial<Record<CanvasNodeType, number>> = {
  image: 306,
  video: 372,
  audio: 276,
  text: 322,
  script: 322,
  storyboard: 392,
  resource: 300,
};

export function nodeSettingsWidth(stageWidth: number): number {
  if (!(stageWidth > 0 && Number.isFinite(stageWidth))) return NODE_SETTINGS_WIDTH;
  const fitted = Math.max(280, Math.min(stageWidth - 32, NODE_SETTINGS_MAX_WIDTH));
  return Math.round(
    fitted >= NODE_SETTINGS_MIN_WIDTH ? Math.min(NODE_SETTINGS_WIDTH, fitted) : fitted,
  );
}

/** An estimate: it decides on which side of the node the panel opens. */
export function nodeSettingsHeight(type: CanvasNodeType): number {
  return HEIGHTS[type] ?? 280;
}

export interface NodeSettingsPlacement {
  left: number;
  top: number;
  width: number;
  maxHeight: number;
  above: boolean;
}

/**
 * The panel stands under its node, or above it where there is more room. Where both are too low for it,
 * it takes the stage's side farther from the node, over the whole height, unless it would cover the card.
 */
export function placeNodeSettings(wanted: {
  node: Point & { type: CanvasNodeType };
  /** Of the card as it is, collapsed or not, in the world. */
  nodeHeight: number;
  viewport: CanvasViewport;
  stage: Size;
  /** What bars take of the stage's lower end. It stays free, unless the panel would cover the card then. */
  bars?: number;
  margin?: number;
  gap?: number;
  panelWidth?: number;
  panelHeight?: number;
}): NodeSettingsPlacement {
  const { node, nodeHeight, viewport, stage, bars = 0 } = wanted;
  const { margin = NODE_SETTINGS_MARGIN, gap = 12 } = wanted;
  const { panelWidth = nodeSettingsWidth(stage.width) } = wanted;
  const { panelHeight = nodeSettingsHeight(node.type) } = wanted;
  const card = nodeScreenRect(node, nodeHeight, viewport);
  const width = Math.round(Math.max(240, Math.min(panelWidth, stage.width - 2 * margin)));
  const centred = card.x + card.width / 2 - width / 2;
  const left = Math.min(Math.max(margin, centred), Math.max(margin, stage.width - width - margin));

  const belowStart = card.y + card.height + gap;
  const belowEnd = stage.height - bars - margin;
  const aboveEnd = Math.min(card.y - gap, belowEnd);
  const above = belowEnd - belowStart < panelHeight && aboveEnd - margin > belowEnd - belowStart;
  const top = Math.round(Math.max(margin, above ? aboveEnd - panelHeight : belowStart));
  const end = above ? aboveEnd - margin : belowEnd;
  const maxHeight = Math.floor(end - top);
  const isLeft = card.x + card.width / 2 > stage.width / 2;
  const side = isLeft ? margin : Math.max(margin, stage.width - width - margin);
  const coversCard = side < card.x + card.width && side + width > card.x;
  const least = coversCard ? SMALLEST_HEIGHT : LEAST_HEIGHT;
  if (Math.ceil(end - top) < Math.min(least, panelHeight - margin)) {
    if (coversCard && bars > 0) return placeNodeSettings({ ...wanted, bars: 0 });
    return {
      left: side,
      top: margin,
      width,
      maxHeight: Math.max(SMALLEST_HEIGHT, Math.floor(belowEnd - margin)),
      above: false,
    };
  }
  return { left: Math.round(left), top, width, maxHeight, above };
}
