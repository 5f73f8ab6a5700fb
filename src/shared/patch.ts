/** Lays a patch over a record, field by field; a field that is undefined changes nothing. */
export function applyPatch<T extends object>(record: T, patch: Partial<T> | undefined): T {
  return { ...record, ...givenFields(patch ?? {}) };
}

/** The record without the fields that are undefined. */
export function givenFields<T extends object>(record: T): Partial<T> {
  const given = Object.entries(record).filter(([, value]) => value !== undefined);
  return Object.fromEntries(given) as Partial<T>;
}
