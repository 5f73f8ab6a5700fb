import { create } from "zustand";
import type { Point } from "../../../canvas/geometry.ts";
import {
  type CanvasOverlayAction,
  type CanvasOverlayState,
  EMPTY_CANVAS_OVERLAY,
  reduceCanvasOverlay,
} from "./overlay.ts";

/** A link that is being drawn. */
export interface LinkDraft {
  fromId: string;
  /** Where the pointer is, in stage pixels. */
  to: Point;
  /** The card under the pointer, if the link can end there. */
  targetId: string | null;
}

interface StageState {
  overlay: CanvasOverlayState;
  /** Space is held: a press pans wherever it lands. */
  isSpaceDown: boolean;
  isPanning: boolean;
  draggedId: string | null;
  hoveredEdgeId: string | null;
  link: LinkDraft | null;
}

const START: StageState = {
  overlay: EMPTY_CANVAS_OVERLAY,
  isSpaceDown: false,
  isPanning: false,
  draggedId: null,
  hoveredEdgeId: null,
  link: null,
};

/** What goes on over the canvas and is never saved. Each visit of the page starts afresh. */
export const useStage = create<StageState>(() => START);

export function resetStage(): void {
  useStage.setState(START);
}

export function changeOverlay(action: CanvasOverlayAction): void {
  useStage.setState(({ overlay }) => ({ overlay: reduceCanvasOverlay(overlay, action) }));
}
