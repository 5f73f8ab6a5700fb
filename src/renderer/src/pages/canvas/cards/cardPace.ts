/** Cards at the first sight of a canvas: a window full of them. */
const FIRST = 40;
const FEWEST = 2;
const MOST = 12;
/** While the view moves, everything in it is drawn anew as well. */
const MOST_IN_MOTION = 5;
/** A new scale costs more still: of so many frames only one has time for cards, and for few. */
const FRAMES_OF_ZOOM = 4;

export type Motion = "none" | "pan" | "zoom";

/** Milliseconds. A longer frame had too much to do; after a pause there is nothing to learn from. */
const LONG_FRAME = 20;
const PAUSE = 100;

/** How many cards each frame has time for, by how long the frames before it took. */
export function cardPace(): (frameTime: number, motion: Motion) => number {
  let budget = MOST / 2;
  let lastFrame: number | null = null;
  let zoomFrames = 0;
  return (frameTime, motion) => {
    const length = lastFrame === null ? null : frameTime - lastFrame;
    lastFrame = frameTime;
    if (length === null) return FIRST;
    if (length < PAUSE) budget = length > LONG_FRAME ? budget / 2 : budget + 1;
    budget = Math.max(FEWEST, Math.min(motion === "none" ? MOST : MOST_IN_MOTION, budget));
    zoomFrames = motion === "zoom" ? zoomFrames + 1 : 0;
    if (zoomFrames > 0) return zoomFrames % FRAMES_OF_ZOOM === 0 ? FEWEST : 0;
    return Math.round(budget);
  };
}
