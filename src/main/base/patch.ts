/** The record with the blank's value for each field that it lacks. A number typed for a text is that text. */
export function fillMissing<T extends object>(record: T, blank: Partial<T>): T {
  const mended = Object.entries(blank).flatMap(([name, value]) => {
    const own = record[name as keyof T];
    if (typeof own === "number" && typeof value === "string") return [[name, String(own)]];
    return own == null && own !== value ? [[name, structuredClone(value)]] : [];
  });
  return mended.length > 0 ? { ...record, ...Object.fromEntries(mended) } : record;
}
