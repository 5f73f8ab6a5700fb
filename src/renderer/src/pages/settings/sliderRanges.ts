/**
 * Sets bounds and step sizes for two adjustable numbers.
 */
export const TEMPERATURE = { min: 0, max: 2, step: 0.1, decimals: 1 };
/**
 * The span of 31744 is exactly 62 steps, so max is reachable.
 */
export const MAX_TOKENS = { min: 1024, max: 32_768, step: 512 };
