/** The record with the blank's value for each field that it lacks. */
export function fillMissing<T extends object>(record: T, blank: Partial<T>): T {
  const missing = Object.entries(blank).filter(([name, value]) => {
    const own = record[name as keyof T];
    return own == null && own !== value;
  });
  return missing.length > 0
    ? { ...record, ...structuredClone(Object.fromEntries(missing)) }
    : record;
}
