/*
 * Gathers from the theme's CSS variables the colour strings with which a picture of the canvas is
 * painted.
 */
import { cssVar } from "../toneColor.ts";

/** What a picture takes from the theme that is on. */
export interface PictureColors {
  background: string;
  surface: string;
  border: string;
  edge: string;
  text: string;
  summary: string;
  weakEdge: string;
  promptMark: string;
}

export function pictureColors(): PictureColors {
  // An empty string falls through to the next name; each chain ends in a fixed colour, but for the
  // background, which ends in the body's computed one.
  return {
    background:
      cssVar("--ink-0") || cssVar("--bg") || getComputedStyle(document.body).backgroundColor,
    surface: cssVar("--surface-1") || cssVar("--surface") || "#1D1830",
    border: cssVar("--gold-dim") || cssVar("--border-strong") || "rgba(232,183,92,.35)",
    edge: cssVar("--gold") || "#E8B75C",
    text: cssVar("--text-1") || "#F2EEF9",
    summary: cssVar("--text-2") || "#B9B1CC",
    weakEdge: cssVar("--text-3") || "#8279A0",
    promptMark: cssVar("--gold") || "#E8B75C",
  };
}
