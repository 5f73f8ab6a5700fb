import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasNodeType, CanvasStructuralType } from "../../../shared/types/canvas.ts";
import { NODE_WIDTH } from "./cardSizes.ts";
import type { Point } from "./geometry.ts";

const GAP = 64;

/** Where each column begins. Characters and worldbook, if there are any, stand left of the chapters. */
export function columnsBeside(castWidth: number): Record<CanvasStructuralType, number> {
  const chapter = castWidth > 0 ? castWidth + GAP : 0;
  const scene = chapter + NODE_WIDTH.chapter + GAP;
  return { character: 0, worldbook: 0, chapter, scene, shot: scene + NODE_WIDTH.scene + GAP };
}

const ALL_COLUMNS = [0, NODE_WIDTH.worldbook, NODE_WIDTH.character].map(columnsBeside);
/** All heights of cards and gaps between them are multiples of it. */
const STEP = 4;

/** Whether a card stands where a layout may have put it. */
export function isInColumn(type: CanvasNodeType, { x, y }: Point): boolean {
  return (
    !isFreeNodeType(type) && y % STEP === 0 && ALL_COLUMNS.some((columns) => columns[type] === x)
  );
}
