import { isolateHistory } from "@codemirror/commands";
import { Annotation } from "@codemirror/state";
import type { EditorView } from "@codemirror/view";

/** Marks a change that came from outside: it isn't reported back. */
export const fromOutside = Annotation.define<true>();

/** The smallest single change that makes one text of the other. */
export function changeBetween(before: string, after: string) {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end += 1;
  return {
    from: start,
    to: before.length - end,
    insert: after.slice(start, after.length - end),
  };
}

/** Stored texts may have the line ends of another system. */
export const withPlainBreaks = (text: string) => text.replace(/\r\n?/g, "\n");

/** Puts another text in the place of the one shown, as one step that can be undone. */
export function replaceText(view: EditorView, text: string): void {
  const before = view.state.doc.toString();
  const after = withPlainBreaks(text);
  if (after === before) return;
  const changes = view.state.changes(changeBetween(before, after));
  view.dispatch({
    changes,
    // Behind what is new: a text that came into an empty page is continued, not preceded.
    selection: { anchor: changes.mapPos(view.state.selection.main.head, 1) },
    annotations: [fromOutside.of(true), isolateHistory.of("full")],
  });
}
