import type { CSSProperties } from "react";

const LAST_STEP = 16;

/** Lets the entries of a list fade in one after another; a long list doesn't keep anyone waiting. */
export function appearAfter(place: number, stepMs: number): CSSProperties {
  return { animationDelay: `${Math.min(place, LAST_STEP) * stepMs}ms` };
}
