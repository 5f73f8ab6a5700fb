export const EVEN_RATIO = 50;
export const RATIO_LIMITS = { min: 26, max: 74 } as const;

export function clampRatio(ratio: number): number {
  return Math.min(RATIO_LIMITS.max, Math.max(RATIO_LIMITS.min, ratio));
}
