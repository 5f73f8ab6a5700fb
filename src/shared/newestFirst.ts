const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The time in milliseconds, 0 for none. One that is more than a day ahead counts as none: the clock that
 * gave it has been set right since.
 */
export function timeIn(when: unknown): number {
  const time = typeof when === "number" ? when : Date.parse(String(when));
  return time <= Date.now() + DAY_MS ? time : 0;
}

/** Sorts records by their last change; one without a time comes last. */
export function newestFirst(a: { updatedAt?: unknown }, b: { updatedAt?: unknown }): number {
  return timeIn(b.updatedAt) - timeIn(a.updatedAt);
}

/** Sorts records by when they were made. */
export function lastMadeFirst(a: { createdAt: string }, b: { createdAt: string }): number {
  return timeIn(b.createdAt) - timeIn(a.createdAt);
}
