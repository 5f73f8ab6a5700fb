import { useCanvas } from "../../../canvas/useCanvas.ts";
import { stageSize } from "./stageSize.ts";
import { useStage } from "./useStage.ts";

/** In the order in which they came: a later one sees what an earlier one changed. */
const followers = new Set<() => unknown>();
let frame = 0;

function drawAll(): void {
  frame = 0;
  const wishes = [...followers].map((draw) => draw());
  if (wishes.includes(true)) askForFrame();
}

function askForFrame(): void {
  if (frame === 0 && followers.size > 0) frame = requestAnimationFrame(drawAll);
}

for (const store of [useCanvas, useStage, stageSize]) store.subscribe(askForFrame);

/**
 * Calls `draw` at once, and in every frame in which canvas, gesture or the stage's size changed: for
 * what follows the moving view without React. One that answers true wishes for a further frame.
 * Answers how to stop it.
 */
export function followView(draw: () => unknown): () => void {
  followers.add(draw);
  if (draw() === true) askForFrame();
  return () => {
    followers.delete(draw);
  };
}
