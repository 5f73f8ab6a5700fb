import { NODE_TYPES } from "../../../../../shared/canvas/nodeTypes.ts";
import type { CanvasNodeType } from "../../../../../shared/types/canvas.ts";
import { cssVar, toneColor } from "../toneColor.ts";

/** Of the theme that is on, for what is drawn and not styled. */
export interface GroundColors {
  ground: string;
  card: string;
  border: string;
  gold: string;
  brand: string;
  faint: string;
  label: string;
  tones: Record<CanvasNodeType, string>;
  /** The tones on a card's colour. */
  spots: Record<CanvasNodeType, string>;
}

function ofTypes(color: (type: CanvasNodeType) => string): Record<CanvasNodeType, string> {
  return Object.fromEntries(NODE_TYPES.map((type) => [type, color(type)])) as Record<
    CanvasNodeType,
    string
  >;
}

function readColors(): GroundColors {
  const card = cssVar("--surface-1");
  return {
    ground: cssVar("--ink-0"),
    card,
    border: cssVar("--border-strong"),
    gold: cssVar("--gold"),
    brand: cssVar("--brand-hi"),
    faint: cssVar("--text-3"),
    label: cssVar("--brand-text"),
    tones: ofTypes(toneColor),
    spots: ofTypes((type) => `color-mix(in srgb, ${toneColor(type)} 45%, ${card})`),
  };
}

let known: { theme: string | undefined; colors: GroundColors } | null = null;

export function groundColors(): GroundColors {
  const { theme } = document.documentElement.dataset;
  if (!known || known.theme !== theme) known = { theme, colors: readColors() };
  return known.colors;
}

/** Answers how to stop listening. */
export function onThemeChange(listener: () => void): () => void {
  const observer = new MutationObserver(listener);
  observer.observe(document.documentElement, { attributeFilter: ["data-theme"] });
  return () => observer.disconnect();
}
