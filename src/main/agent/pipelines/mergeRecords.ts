interface Merge<T> {
  /** The project's records now, and as they were when the run began. */
  now: T[];
  atStart: T[];
  made: T[];
  nameOf: (record: T) => string;
  overwrite: boolean;
}

/** New names beside what stands; with `overwrite`, everything new, if anything is, in place of what stood. */
export function mergeRecords<T extends { id: string }>({
  now,
  atStart,
  made,
  nameOf,
  overwrite,
}: Merge<T>): { records: T[]; written: number; skipped: number } {
  const taken = new Set(now.map(nameOf));
  const fresh = made.filter((record) => !taken.has(nameOf(record)));
  const replaced = new Set(overwrite && made.length > 0 ? atStart.map(({ id }) => id) : []);
  const added = overwrite ? made : fresh;
  return {
    records: [...now.filter(({ id }) => !replaced.has(id)), ...added],
    written: added.length,
    skipped: made.length - fresh.length,
  };
}
