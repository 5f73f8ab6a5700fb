import {
  CARD_KINDS,
  type CanvasFreeType,
  type CanvasNodeType,
  type CanvasStructuralType,
} from "../types/canvas.ts";

export const NODE_TYPES = Object.keys(CARD_KINDS) as readonly CanvasNodeType[];

/** Made by the creator or the assistant. */
export const FREE_NODE_TYPES = NODE_TYPES.filter(
  (type): type is CanvasFreeType => "content" in CARD_KINDS[type],
);

/** They mirror the project and are never made or deleted on the canvas. */
export const STRUCTURAL_NODE_TYPES = NODE_TYPES.filter(
  (type): type is CanvasStructuralType => !("content" in CARD_KINDS[type]),
);

export const CANVAS_TYPE_TEXT = Object.fromEntries(
  NODE_TYPES.map((type) => [type, CARD_KINDS[type].label]),
) as Record<CanvasNodeType, string>;

export function isFreeNodeType(type: unknown): type is CanvasFreeType {
  return (FREE_NODE_TYPES as readonly unknown[]).includes(type);
}

export function isStructuralNodeType(type: unknown): type is CanvasStructuralType {
  return (STRUCTURAL_NODE_TYPES as readonly unknown[]).includes(type);
}
