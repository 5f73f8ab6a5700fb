import { useCanvas } from "../../../canvas/useCanvas.ts";
import { stageSize } from "./stageSize.ts";

/**
 * Calls `draw` at once, and in every frame in which the canvas or the stage's size changed: for what
 * follows the moving view without React. Answers how to stop it.
 */
export function followView(draw: () => void): () => void {
  let frame = 0;
  const drawNow = () => {
    frame = 0;
    draw();
  };
  const ask = () => {
    frame ||= requestAnimationFrame(drawNow);
  };
  const unsubscribes = [useCanvas.subscribe(ask), stageSize.subscribe(ask)];
  draw();
  return () => {
    cancelAnimationFrame(frame);
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
