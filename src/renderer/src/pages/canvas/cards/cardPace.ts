/** Cards at the first sight of a canvas: a window full of them. */
const FIRST = 40;
const MOST_PER_FRAME = 24;
/** Milliseconds of a frame in which cards may be made. The engine needs as long again to lay them out. */
const SHARE = 4;

/** How many cards a frame has time for, by how long the last ones took. */
export function cardPace() {
  let perCard: number | null = null;
  let startedAt: number | null = null;
  let sizeBefore = 0;
  return {
    budget(): number {
      if (perCard === null) return FIRST;
      return Math.max(1, Math.min(MOST_PER_FRAME, Math.round(SHARE / perCard)));
    },
    begin(): void {
      startedAt = performance.now();
    },
    /** With how many there are now. */
    end(size: number): void {
      const made = size - sizeBefore;
      if (startedAt !== null && made > 0) {
        const latest = (performance.now() - startedAt) / made;
        perCard = perCard === null ? latest : (3 * perCard + latest) / 4;
      }
      startedAt = null;
      sizeBefore = size;
    },
  };
}
