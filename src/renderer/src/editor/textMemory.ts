import type { EditorState, StateEffect } from "@codemirror/state";

/** A text as it was left: its earlier forms, the caret and what stood in view. */
export interface LeftText {
  state: EditorState;
  scroll: StateEffect<unknown>;
  /** The caret was in it, not only the eyes. */
  wasEntered: boolean;
}

const MOST_TEXTS = 30;

/** By the text's id, the one left last at the end. */
const texts = new Map<string, LeftText>();

export function leftText(id: string): LeftText | undefined {
  return texts.get(id);
}

export function rememberText(id: string, text: LeftText): void {
  texts.delete(id);
  texts.set(id, text);
  const [oldest] = texts.keys();
  if (texts.size > MOST_TEXTS && oldest !== undefined) texts.delete(oldest);
}
