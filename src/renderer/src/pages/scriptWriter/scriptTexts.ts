import { useEffect } from "react";
import { withPlainBreaks } from "../../../../shared/text.ts";
import type { Chapter } from "../../../../shared/types/project.ts";
import { authorOf } from "../../../../shared/work/keptTexts.ts";
import { byWork } from "../../stores/projects/byWork.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import {
  type FieldContent,
  isSameText,
  textOf,
  wayBackIn,
  withoutReplaced,
  withText,
  withTextBack,
} from "./replacedTexts.ts";
import type { FieldText } from "./ScriptField.tsx";

interface FieldState extends FieldContent {
  /** The stored text that it was taken from, or last saved as. */
  stored: string;
}

const EMPTY_FIELD: FieldState = { text: "", isUntouched: false, replaced: [], stored: "" };

/** By the field's key; a field without an entry shows the stored text. */
const useFields = byWork<FieldState>();
const { getState: fields, setState } = useFields;

const isTyped = ({ text, stored }: Pick<FieldState, "text" | "stored">) =>
  !isSameText(text, stored);

interface ShownText {
  text: string;
  /** Another text stands in the field than the stored one. */
  isTyped: boolean;
  /** The stored text has changed since the field's own was typed: a save would put the older one back. */
  isBehind: boolean;
}

/** Follows the stored text while nothing was typed since; typed text stays. */
export function shownText(
  field: Pick<FieldState, "text" | "stored"> | undefined,
  stored: string,
): ShownText {
  const isOwn = field && (isTyped(field) || isSameText(field.stored, stored));
  const text = isOwn ? field.text : stored;
  if (!isOwn || isSameText(text, stored)) return { text, isTyped: false, isBehind: false };
  return { text, isTyped: true, isBehind: !isSameText(field.stored, stored) };
}

export interface ScriptText extends ShownText {
  /** For its `ScriptField`, which alone changes the text as it is typed. */
  field: FieldText;
  /**
   * Puts a text in; the one that stood there is offered next to the field. `isOwn`: a person wrote it, or a
   * part of it, and it can't be made or opened again.
   */
  put: (text: string, isOwn?: boolean) => void;
  /** Puts one in that stood there before. */
  putBack: (text: string) => void;
  /** Puts the stored text in. */
  readStored: () => void;
}

/**
 * The text of a field over what the chapter has for it. It outlives its panel, the page and the program.
 * `key` begins with `panelKey`; `onChange` hears of each change, whoever made it.
 */
export function useScriptText(
  key: string,
  chapter?: Pick<Chapter, "content" | "generated" | "keptTexts"> | null,
  onChange?: (text: string) => void,
): ScriptText {
  const own = useFields((all) => all[key]);
  const base = withPlainBreaks(chapter?.content ?? "");
  const keptTexts = chapter?.keptTexts;
  const shown = shownText(own, base);
  const { text } = shown;

  // Another text was stored, and this one follows it, or the field's own was, from elsewhere.
  useEffect(() => {
    const now = fields()[key];
    if (now && !isSameText(now.stored, base) && isSameText(text, base)) {
      setState({ [key]: { ...now, text, stored: base } });
    }
  }, [key, text, base]);

  // What the chapter itself offers again isn't offered twice.
  useEffect(() => {
    for (const kept of keptTexts ?? []) dropReplaced(key, withPlainBreaks(kept.text));
  }, [key, keptTexts]);

  /** What a field with the chapter's own text tells of it. */
  const ofStored = () => ({
    stored: base,
    isUntouched: chapter ? authorOf(chapter) === "model" : false,
  });

  function now(): FieldState {
    const field = fields()[key];
    const { text, isTyped } = shownText(field, base);
    return { ...EMPTY_FIELD, ...field, text, ...(!isTyped && ofStored()) };
  }

  function change(next: FieldState): void {
    setState({ [key]: next });
    onChange?.(next.text);
  }

  const put = (next: string, isOwn = false) =>
    change(withText(now(), withPlainBreaks(next), !isOwn));

  return {
    ...shown,
    field: {
      textKey: key,
      savedBy: typedScripts,
      text,
      onType: (typed) => change({ ...now(), text: withPlainBreaks(typed), isUntouched: false }),
      ...wayBackIn<FieldState>({ text, replaced: own?.replaced ?? [] }, (edit) =>
        change(edit(now())),
      ),
    },
    put,
    putBack: (text) => change(withTextBack(now(), text)),
    readStored: () => change({ ...withText(now(), base, false), ...ofStored() }),
  };
}

function dropReplaced(key: string, text: string): void {
  const field = fields()[key];
  const left = field && withoutReplaced(field, text);
  if (left && left.replaced.length < field.replaced.length) setState({ [key]: left });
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

const hasTyped = (field: FieldState) => isTyped(field) && field.text.trim() !== "";

function typedIn([key, field]: [string, FieldState]): TypedText[] {
  const replaced = field.replaced.map(textOf).map((text) => ({
    key,
    text,
    drop: () => dropReplaced(key, text),
  }));
  if (!hasTyped(field)) return replaced;
  const { text, stored } = field;
  const drop = () => setState({ [key]: { ...field, text: stored } });
  return [{ key, text, drop }, ...replaced];
}

export const useTypedTexts = (): TypedText[] => Object.entries(useFields()).flatMap(typedIn);

export const typedScripts = saveTyped(
  "scripts",
  useFields,
  (all) =>
    Object.fromEntries(
      Object.entries(all)
        .filter(([, field]) => hasTyped(field) || field.replaced.length > 0)
        // One that was emptied shows the stored text at the next start.
        .map(([key, field]) => [key, field.text.trim() ? field : { ...field, text: field.stored }]),
    ),
  EMPTY_FIELD,
);
