/** Sorts records by their last change; one without a time comes last. */
export function newestFirst(a: { updatedAt?: unknown }, b: { updatedAt?: unknown }): number {
  const timeOfA = String(a.updatedAt ?? "");
  const timeOfB = String(b.updatedAt ?? "");
  if (timeOfA === timeOfB) return 0;
  return timeOfA > timeOfB ? -1 : 1;
}

/** Sorts records by when they were made. */
export function lastMadeFirst(a: { createdAt: string }, b: { createdAt: string }): number {
  if (a.createdAt === b.createdAt) return 0;
  return a.createdAt > b.createdAt ? -1 : 1;
}
