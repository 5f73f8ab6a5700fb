import type { CanvasNodeType } from "../../../shared/types/canvas.ts";

/** World pixels. */
export const NODE_WIDTH: Record<CanvasNodeType, number> = {
  chapter: 300,
  scene: 260,
  shot: 280,
  character: 260,
  worldbook: 240,
  text: 240,
  script: 300,
  storyboard: 300,
  image: 240,
  video: 260,
  audio: 220,
  resource: 220,
};

/** Of the expanded card; everything but the drawing of a collapsed one counts with it. */
export const NODE_HEIGHT: Record<CanvasNodeType, number> = {
  chapter: 128,
  scene: 112,
  shot: 172,
  character: 164,
  worldbook: 120,
  text: 148,
  script: 168,
  storyboard: 168,
  image: 224,
  video: 220,
  audio: 176,
  resource: 116,
};

export const COLLAPSED_HEIGHT = 52;
