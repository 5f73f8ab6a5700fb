import { useEffect } from "react";
import { withPlainBreaks } from "../../editor/outsideText.ts";
import { forgetKept, keptByWork } from "../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../stores/typed/keepTyped.ts";

/** A text as it stands in a field of the script writer. */
interface FieldText {
  text: string;
  /** The stored text that it was taken from, or last saved as. */
  stored: string;
}

/** By the field's key; a field without an entry shows the stored text. */
const useFieldTexts = keptByWork<FieldText>();
const { getState: fields, setState } = useFieldTexts;

/** Blanks at the ends don't count: they are never stored. */
const isSame = (a: string, b: string) => a.trim() === b.trim();

const isTyped = (field: FieldText) => !isSame(field.text, field.stored);

interface ShownText {
  text: string;
  /** Another text stands in the field than the stored one. */
  isTyped: boolean;
  /** The stored text has changed since the field's own was typed: a save would put the older one back. */
  isBehind: boolean;
}

/** Follows the stored text while nothing was typed since; typed text stays. */
export function shownText(field: FieldText | undefined, stored: string): ShownText {
  const isOwn = field && (isTyped(field) || isSame(field.stored, stored));
  const text = isOwn ? field.text : stored;
  if (!isOwn || isSame(text, stored)) return { text, isTyped: false, isBehind: false };
  return { text, isTyped: true, isBehind: !isSame(field.stored, stored) };
}

export interface ScriptText extends ShownText {
  /** The field's text after each change, whoever made it. */
  change: (text: string) => void;
  /** Shows the stored text; the editor's own undo brings the typed one back. */
  readStored: () => void;
}

/**
 * The text of a field over what is stored for it. It outlives its panel, the page and the program. `key`
 * begins with `panelKey`.
 */
export function useScriptText(key: string, stored = ""): ScriptText {
  const field = useFieldTexts((texts) => texts[key]);
  const base = withPlainBreaks(stored);
  const shown = shownText(field, base);
  const { text } = shown;

  // Another text was stored, and this one follows it, or the field's own was, from elsewhere.
  useEffect(() => {
    const now = fields()[key];
    if (now && !isSame(now.stored, base) && isSame(text, base)) {
      setState({ [key]: { text, stored: base } });
    }
  }, [key, text, base]);

  return {
    ...shown,
    change: (next) => {
      const now = fields()[key];
      setState({
        [key]: { text: withPlainBreaks(next), stored: now && isTyped(now) ? now.stored : base },
      });
    },
    readStored: () => setState({ [key]: { text: base, stored: base } }),
  };
}

/** `text`, which the field showed, is stored now. What was typed while the save ran stays. */
export function markStored(key: string, text: string): void {
  const field = fields()[key];
  // A field without text of its own follows by itself.
  if (field && isTyped(field)) setState({ [key]: { ...field, stored: withPlainBreaks(text) } });
}

/** What was typed in the script writer and is stored nowhere. */
export interface TypedText {
  key: string;
  text: string;
  drop: () => void;
}

const typedFields = (texts: Record<string, FieldText>) =>
  Object.entries(texts).filter(([, field]) => isTyped(field) && field.text.trim());

const typedIn = (texts: Record<string, FieldText>): TypedText[] =>
  typedFields(texts).map(([key, { text }]) => ({
    key,
    text,
    drop: () => forgetKept(useFieldTexts, key),
  }));

export const useTypedTexts = (): TypedText[] => typedIn(useFieldTexts());

export const keptScripts = keepTyped(
  "scripts",
  useFieldTexts,
  (texts) => Object.fromEntries(typedFields(texts)),
  { text: "", stored: "" },
);
