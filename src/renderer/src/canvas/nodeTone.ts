import type { CanvasNodeType } from "../../../shared/types/canvas.ts";
import type { Tone } from "../widgets/tone.ts";

/** The colour of a type's cards: on the stage, in menus, on the mini map and in the exported picture. */
export const NODE_TONE: Record<CanvasNodeType, Tone> = {
  chapter: "primary",
  scene: "secondary",
  shot: "accent",
  character: "gold",
  worldbook: "neutral",
  text: "primary",
  script: "gold",
  storyboard: "secondary",
  image: "accent",
  video: "info",
  audio: "success",
  resource: "neutral",
};
