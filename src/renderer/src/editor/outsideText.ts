import { isolateHistory } from "@codemirror/commands";
import { Annotation, Transaction } from "@codemirror/state";
import { EditorView } from "@codemirror/view";
import { sharedEnds, withPlainBreaks } from "../../../shared/text.ts";

/** Marks a change that came from outside: it isn't reported back. */
export const fromOutside = Annotation.define<true>();

/** The smallest single change that makes one text of the other. */
export function changeBetween(before: string, after: string) {
  const { start, end } = sharedEnds(before, after);
  return {
    from: start,
    to: before.length - end,
    insert: after.slice(start, after.length - end),
  };
}

/**
 * Puts another text in the place of the one shown, as one step that can be undone. What is written in
 * another editor `beside` this one moves nothing here, and is undone there.
 */
export function replaceText(view: EditorView, text: string, beside = false): void {
  const before = view.state.doc.toString();
  const after = withPlainBreaks(text);
  if (after === before) return;
  const change = changeBetween(before, after);
  const changes = view.state.changes(change);
  if (beside) {
    view.dispatch({
      changes,
      annotations: [fromOutside.of(true), Transaction.addToHistory.of(false)],
    });
    return;
  }
  view.dispatch({
    changes,
    // A new draft is read from where it begins.
    effects: EditorView.scrollIntoView(change.from),
    // Behind what is new: a text that came into an empty page is continued, not preceded.
    selection: { anchor: changes.mapPos(view.state.selection.main.head, 1) },
    annotations: [fromOutside.of(true), isolateHistory.of("full")],
  });
}
