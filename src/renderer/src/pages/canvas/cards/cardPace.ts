/** Cards at the first sight of a canvas: a window full of them. */
const FIRST = 40;
const FEWEST = 2;
const MOST = 12;
/** While the view moves, everything in it is drawn anew as well. */
const MOST_IN_MOTION = 5;

/** Milliseconds. A longer frame had too much to do; after a pause there is nothing to learn from. */
const LONG_FRAME = 20;
const PAUSE = 100;

/** How many cards each frame has time for, by how long the frames before it took. */
export function cardPace(): (frameTime: number, isMoving: boolean) => number {
  let budget = MOST / 2;
  let lastFrame: number | null = null;
  return (frameTime, isMoving) => {
    const length = lastFrame === null ? null : frameTime - lastFrame;
    lastFrame = frameTime;
    if (length === null) return FIRST;
    if (length < PAUSE) budget = length > LONG_FRAME ? budget / 2 : budget + 1;
    budget = Math.max(FEWEST, Math.min(isMoving ? MOST_IN_MOTION : MOST, budget));
    return Math.round(budget);
  };
}
