import type { CanvasNodeType } from "../../../../shared/types/canvas.ts";
import { NODE_TONE } from "../../canvas/nodeTone.ts";
import type { Tone } from "../../widgets/tone.ts";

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
