import { isRecord } from "../../shared/isRecord.ts";

type Entry = { id: string };

const isEntries = (value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every((entry) => isRecord(entry) && typeof entry.id === "string");

/**
 * A value as another program wrote it, with the entries that were made here and are missing there, also
 * within entries of both. `before` is how it was read last, `ours` what has become of that here.
 */
export function withOwnEntries<T>(theirs: T, before: unknown, ours: unknown): T {
  if (before === ours) return theirs;
  if (isEntries(theirs) && isEntries(ours)) {
    return joined(theirs, isEntries(before) ? before : [], ours) as T;
  }
  if (!isRecord(theirs) || !isRecord(ours)) return theirs;
  const known = isRecord(before) ? before : {};
  const fields = Object.entries(theirs).map(
    ([name, field]) => [name, withOwnEntries(field, known[name], ours[name])] as const,
  );
  if (fields.every(([name, field]) => field === theirs[name])) return theirs;
  return Object.fromEntries(fields) as T;
}

function joined(theirs: Entry[], before: Entry[], ours: Entry[]): Entry[] {
  const there = new Set(theirs.map(({ id }) => id));
  const known = new Map(before.map((entry) => [entry.id, entry]));
  const own = new Map(ours.map((entry) => [entry.id, entry]));
  const result = theirs.map((entry) =>
    withOwnEntries(entry, known.get(entry.id), own.get(entry.id)),
  );
  const isMade = ({ id }: Entry) => !there.has(id) && !known.has(id);
  // New ones stand in front or at the end, as they did here.
  const front = ours.findIndex(({ id }) => there.has(id));
  const made = ours.filter(isMade);
  const first = ours.slice(0, Math.max(front, 0)).filter(isMade);
  if (made.length === 0 && result.every((entry, place) => entry === theirs[place])) return theirs;
  return [...first, ...result, ...made.slice(first.length)];
}
