/** By how much a count changed, without its sign. Halves are rounded upward: a loss of 12.5 gives 12. */
export function changePercent(before: number, after: number): number {
  return Math.abs(Math.round(((after - before) * 100) / before));
}
