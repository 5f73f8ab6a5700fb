import type { Size } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { stageSize } from "./stageSize.ts";

/** Of the stage, along its right edge. */
export const ASSET_PANEL = { width: 420, share: 0.46 };

/** What the asset panel leaves of the stage: there is what one works on. */
export function freeStage(): Size {
  const { width, height } = stageSize.getState();
  const { assetOpen, project } = useCanvas.getState();
  const covered = assetOpen && project ? Math.min(ASSET_PANEL.width, width * ASSET_PANEL.share) : 0;
  return { width: width - covered, height };
}

/** What the toolbar and the zoom bar take of the stage's lower end: on a narrow one they stand in rows. */
export function coveredByBars(stageWidth: number): number {
  if (stageWidth > 700) return 68;
  return stageWidth > 430 ? 114 : 150;
}

let miniMap: HTMLElement | null = null;

/** The map's `ref`. */
export function keepMiniMap(map: HTMLElement | null): void {
  miniMap = map;
}

/** What nothing lies over, from the stage's upper left corner on: beside the mini map, and above it. */
export function uncoveredRooms(): Size[] {
  const { width, height } = freeStage();
  const room = { width, height: height - coveredByBars(width) };
  // A small window doesn't show it.
  if (!miniMap?.offsetParent) return [room];
  return [
    { ...room, width: miniMap.offsetLeft },
    { ...room, height: miniMap.offsetTop },
  ];
}
