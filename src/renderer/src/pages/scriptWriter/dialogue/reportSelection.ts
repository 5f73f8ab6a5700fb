import type { EditorState, Extension } from "@codemirror/state";
import { ViewPlugin } from "@codemirror/view";
import type { TextSelection } from "./passage.ts";

/** Tells which part of an editor's text is selected; null for a mere caret. */
export function reportSelection(tell: (selection: TextSelection | null) => void): Extension {
  function report({ selection }: EditorState): void {
    const { from, to, empty } = selection.main;
    tell(empty ? null : { start: from, end: to });
  }
  return ViewPlugin.define((view) => {
    report(view.state);
    return {
      update({ state, selectionSet, docChanged }) {
        if (selectionSet || docChanged) report(state);
      },
    };
  });
}
