/** What the composer holds, and whether the skill palette shows above it. */
export interface Draft {
  text: string;
  /** Dismissed: closed by hand, until the text no longer begins with "/". */
  palette: "closed" | "open" | "dismissed";
}

export const EMPTY_DRAFT: Draft = { text: "", palette: "closed" };

export function edited({ text: before, palette }: Draft, text: string): Draft {
  if (!text.startsWith("/")) return { text, palette: "closed" };
  // A message that gets its skill last is no search: whoever picked one would lose it.
  if (before && text === `/${before}`) return { text, palette: "dismissed" };
  if (palette === "dismissed") return { text, palette };
  // The palette's search box shows the same text, and has one line.
  return { text, palette: text.includes("\n") ? "closed" : "open" };
}

export function withoutPalette(draft: Draft): Draft {
  return draft.palette === "open" ? { ...draft, palette: "dismissed" } : draft;
}

export function withSkill(call: string): Draft {
  return { text: `${call} `, palette: "dismissed" };
}

export interface PressedKey {
  key: string;
  shiftKey: boolean;
  /** An input method shows candidates: the key is meant for them. */
  isComposing: boolean;
}

/** What a key does in the text box; "type" leaves it to the box. */
export function keyAction(
  { key, shiftKey, isComposing }: PressedKey,
  isPaletteOpen: boolean,
): "closePalette" | "type" | "ignore" | "send" {
  if (key === "Escape") return "closePalette";
  if (isComposing || key !== "Enter" || shiftKey) return "type";
  return isPaletteOpen ? "ignore" : "send";
}
