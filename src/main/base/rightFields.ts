type Readers<T> = { [K in keyof T]?: (value: unknown) => T[K] | undefined };

/**
 * A record of somebody else's with only those fields that a reader knows and accepts, or that none
 * knows, in the order received: pages draw what an outside server sends.
 */
export function rightFields<T extends object>(
  record: Record<string, unknown>,
  readers: Readers<T>,
): Partial<T> {
  const known = new Map<string, (value: unknown) => unknown>(Object.entries(readers));
  const right = Object.entries(record).flatMap(([name, value]) => {
    const reader = known.get(name);
    const read = reader ? reader(value) : value;
    return read === undefined ? [] : [[name, read]];
  });
  // Each value went through the reader of its field.
  return Object.fromEntries(right) as Partial<T>;
}

export function text(value: unknown): string | undefined {
  return typeof value === "string" || typeof value === "number" ? String(value) : undefined;
}

export function count(value: unknown): number | undefined {
  return typeof value === "number" ? value : undefined;
}

export function flag(value: unknown): boolean | undefined {
  return typeof value === "boolean" ? value : undefined;
}

export function texts(value: unknown): string[] | undefined {
  return Array.isArray(value) ? value.flatMap((entry) => text(entry) ?? []) : undefined;
}

/** Texts of which each counts once. */
export function tags(value: unknown): string[] | undefined {
  return Array.isArray(value) ? [...new Set(texts(value))] : undefined;
}
