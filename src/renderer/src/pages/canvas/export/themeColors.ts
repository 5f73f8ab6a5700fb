import type { CanvasNodeType } from "../../../../../shared/types/canvas.ts";
import { NODE_TONE } from "../../../canvas/nodeTone.ts";
import type { Tone } from "../../../widgets/tone.ts";

/** What a picture takes from the theme that is on. */
export interface PictureColors {
  background: string;
  surface: string;
  /** Of cards, and of the edges that aren't weak. */
  border: string;
  text: string;
  summary: string;
  weakEdge: string;
  promptMark: string;
}

export function pictureColors(): PictureColors {
  return {
    background:
      cssVar("--ink-0") || cssVar("--bg") || getComputedStyle(document.body).backgroundColor,
    surface: cssVar("--surface-1") || cssVar("--surface") || "#1D1830",
    border: cssVar("--gold-dim") || cssVar("--border-strong") || "rgba(232,183,92,.35)",
    text: cssVar("--text-1") || "#F2EEF9",
    summary: cssVar("--text-2") || "#B9B1CC",
    weakEdge: cssVar("--text-3") || "#8279A0",
    promptMark: cssVar("--gold") || "#E8B75C",
  };
}

const NODE_TONE_VAR: Record<Tone, string> = {
  neutral: "--text-3",
  primary: "--brand-hi",
  gold: "--gold",
  secondary: "--secondary",
  accent: "--accent",
  info: "--info",
  success: "--success",
  warning: "--warning",
  danger: "--danger",
};

/** For a theme without the variable. */
const NODE_TONE_HEX: Record<Tone, string> = {
  neutral: "#8279A0",
  primary: "#7B67C9",
  gold: "#E8B75C",
  secondary: "#3ECFCF",
  accent: "#FF6584",
  info: "#5B8FBF",
  success: "#5FA87F",
  warning: "#E8B75C",
  danger: "#F0616D",
};

export function toneColor(type: CanvasNodeType): string {
  const tone = NODE_TONE[type];
  return cssVar(NODE_TONE_VAR[tone]) || NODE_TONE_HEX[tone];
}

/** A variable of the theme; empty when it has none of that name. */
export function cssVar(name: string): string {
  return getComputedStyle(document.documentElement).getPropertyValue(name).trim();
}
