/** The whole number at the start of a typed text, brought within bounds; `fallback` without one. */
export function clampInt(text: string, min: number, max: number, fallback: number): number {
  const value = Number.parseInt(text, 10);
  return Number.isNaN(value) ? fallback : Math.min(max, Math.max(min, value));
}
