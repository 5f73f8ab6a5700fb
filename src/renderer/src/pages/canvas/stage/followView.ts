import { useCanvas } from "../../../canvas/useCanvas.ts";
import { stageSize } from "./stageSize.ts";
import { useStage } from "./useStage.ts";

/** Takes the time of the frame, as the engine gives it. */
type Follower = (frameTime: number) => unknown;

/** In the order in which they came: a later one sees what an earlier one changed. */
const followers = new Set<Follower>();
let frame = 0;

function drawAll(frameTime: number): void {
  frame = 0;
  const wishes = [...followers].map((draw) => draw(frameTime));
  if (wishes.includes(true)) askForFrame();
}

function askForFrame(): void {
  if (frame === 0 && followers.size > 0) frame = requestAnimationFrame(drawAll);
}

for (const store of [useCanvas, useStage]) store.subscribe(askForFrame);
// The engine tells a new size just before it paints: a frame later the old picture would be stretched.
stageSize.subscribe(() => {
  for (const draw of followers) draw(performance.now());
  askForFrame();
});

/**
 * Calls `draw` at once, and in every frame in which canvas, gesture or the stage's size changed: for
 * what follows the moving view without React. One that answers true wishes for a further frame.
 * Answers how to stop it.
 */
export function followView(draw: Follower): () => void {
  followers.add(draw);
  if (draw(performance.now()) === true) askForFrame();
  return () => {
    followers.delete(draw);
  };
}
