import type { CSSProperties } from "react";

const LAST_STEP = 16;
/** Out of sight at first, so that it would fade in for nobody. */
const OUT_OF_SIGHT = 40;

/** Lets the entries of a list fade in one after another; a long list doesn't keep anyone waiting. */
export function appearAfter(place: number, stepMs: number): CSSProperties {
  if (place >= OUT_OF_SIGHT) return { animation: "none" };
  return { animationDelay: `${Math.min(place, LAST_STEP) * stepMs}ms` };
}
