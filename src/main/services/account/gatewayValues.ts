// Readers for what the gateway answers: its fields may be missing or of another type.

const DECIMAL = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i;

/** A text that isn't blank, untrimmed; anything else gives the fallback. */
export function str(value: unknown, fallback = ""): string {
  return typeof value === "string" && value.trim() ? value : fallback;
}

/** Null, false and blank text are 0; only what is missing or no number gives the fallback. */
export function num(value: unknown, fallback = 0): number {
  const number = toNumber(value);
  return Number.isFinite(number) ? number : fallback;
}

function toNumber(value: unknown): number {
  if (typeof value === "number") return value;
  if (value === null || typeof value === "boolean") return Number(value);
  if (typeof value !== "string") return Number.NaN;
  const text = value.trim();
  return !text || DECIMAL.test(text) ? Number(text) : Number.NaN;
}

/** Halves go up. */
export function round(value: number, digits = 4): number {
  const factor = 10 ** digits;
  return Math.round(value * factor) / factor;
}
