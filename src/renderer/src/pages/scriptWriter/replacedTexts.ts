import {
  drop,
  type KeptRule,
  leave,
  offer,
  takeBack,
  togetherWith,
} from "../../../../shared/keptRule.ts";
import type { FieldWayBackProps } from "../../studio/FieldWayBack.tsx";

/** A text that others took the place of. Alone it is a person's, or one that an earlier version kept. */
export type ReplacedText = string | { untouched: string };

/** What a field holds. */
export interface FieldContent {
  text: string;
  /** A model or a file brought it, and nobody has typed since. */
  isUntouched: boolean;
  /** What other texts took the place of here, as it is offered. */
  replaced: readonly ReplacedText[];
}

/** Blanks at the ends don't count. */
export const isSameText = (a: string, b: string) => a.trim() === b.trim();

export const textOf = (entry: ReplacedText) =>
  typeof entry === "string" ? entry : entry.untouched;

const TEXTS: KeptRule<ReplacedText> = {
  isOwn: (entry) => typeof entry === "string",
  isSame: (a, b) => isSameText(textOf(a), textOf(b)),
};

/** What leaves the field for `next`: no blanks, and nothing that stays. */
function leaving({ text, isUntouched }: FieldContent, next: string): ReplacedText[] {
  if (!text.trim() || isSameText(text, next)) return [];
  return [isUntouched ? { untouched: text } : text];
}

/** The only way in for a text that isn't typed: the one that it replaces stays. */
export function withText<F extends FieldContent>(field: F, text: string, isUntouched: boolean): F {
  const replaced = leave(TEXTS, field.replaced, leaving(field, text));
  return { ...field, text, isUntouched, replaced };
}

/** With a text that stood there before; the one that gives way to it is offered after all others. */
export function withTextBack<F extends FieldContent>(field: F, text: string): F {
  const [wanted = text] = togetherWith(TEXTS, field.replaced, text);
  const replaced = takeBack(TEXTS, field.replaced, text, leaving(field, text));
  return { ...field, text, isUntouched: !TEXTS.isOwn(wanted), replaced };
}

export function withoutReplaced<F extends FieldContent>(field: F, text: string): F {
  return { ...field, replaced: drop(TEXTS, field.replaced, text) };
}

/** For the line next to the field; `change` is told what becomes of the field as it is by then. */
export function wayBackIn<F extends FieldContent>(
  { text, replaced }: Pick<F, "text" | "replaced">,
  change: (edit: (field: F) => F) => void,
): FieldWayBackProps {
  const [first = ""] = offer(TEXTS, replaced, (entry) => isSameText(textOf(entry), text));
  const offered = textOf(first);
  return {
    replaced: offered,
    onTakeBack: () => change((field) => withTextBack(field, offered)),
    onDismiss: () => change((field) => withoutReplaced(field, offered)),
  };
}
