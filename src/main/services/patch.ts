/** Lays a patch over a record, field by field; a field that is undefined changes nothing. */
export function applyPatch<T extends object>(record: T, patch: Partial<T> | undefined): T {
  const given = Object.entries(patch ?? {}).filter(([, value]) => value !== undefined);
  return { ...record, ...Object.fromEntries(given) };
}
