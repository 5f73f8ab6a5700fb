/** World pixels beyond the cards that are there. */
const BEYOND = 5000;

interface Place {
  x: number;
  y: number;
}

/** Where the assistant may put cards: from the one corner to the other. */
export interface Reach {
  from: Place;
  to: Place;
}

export function reachOf(nodes: readonly Place[]): Reach {
  const from = { x: 0, y: 0 };
  const to = { x: 0, y: 0 };
  for (const { x, y } of nodes) {
    from.x = Math.min(from.x, x);
    from.y = Math.min(from.y, y);
    to.x = Math.max(to.x, x);
    to.y = Math.max(to.y, y);
  }
  return {
    from: { x: wholeCoord(from.x - BEYOND), y: wholeCoord(from.y - BEYOND) },
    to: { x: wholeCoord(to.x + BEYOND), y: wholeCoord(to.y + BEYOND) },
  };
}

/** Halves upward; never the negative zero, which isn't the same when it is compared. */
export function wholeCoord(value: number): number {
  return Math.round(value) || 0;
}
