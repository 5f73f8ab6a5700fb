import {
  type Extension,
  type Line,
  RangeSetBuilder,
  type StateCommand,
  type Text,
} from "@codemirror/state";
import {
  Decoration,
  type DecorationSet,
  type EditorView,
  keymap,
  ViewPlugin,
} from "@codemirror/view";

/** For paragraphs that begin with one or two wide blanks of their own: the style adds fewer. */
const OWN_INDENTS = ["1", "2"].map((blanks) =>
  Decoration.line({ attributes: { "data-own-indent": blanks } }),
);

/** An empty line that only keeps two paragraphs apart. */
const GAP = Decoration.line({ attributes: { "data-gap": "" } });

function isGap(doc: Text, { number, text }: Line): boolean {
  const isEmpty = (line: number) => line < 1 || line > doc.lines || !doc.line(line).text.trim();
  return !text.trim() && !isEmpty(number - 1) && !isEmpty(number + 1);
}

/** `writingAt` is where the creator is about to write: an empty line there is no gap. */
function marksIn({ state, visibleRanges }: EditorView, writingAt: number | null): DecorationSet {
  const marks = new RangeSetBuilder<Decoration>();
  for (const { from, to } of visibleRanges) {
    for (let place = from; place <= to; ) {
      const line = state.doc.lineAt(place);
      const blanks = /^　{0,2}/.exec(line.text)?.[0].length ?? 0;
      const mark = line.to !== writingAt && isGap(state.doc, line) ? GAP : OWN_INDENTS[blanks - 1];
      if (mark) marks.add(line.from, line.from, mark);
      place = line.to + 1;
    }
  }
  return marks.finish();
}

const paragraphMarks = ViewPlugin.define(
  (view) => ({
    marks: marksIn(view, null),
    writingAt: null as number | null,
    update({ docChanged, selectionSet, viewportChanged, view, state }) {
      if (!docChanged && !selectionSet && !viewportChanged) return;
      if (docChanged) this.writingAt = state.selection.main.head;
      else if (selectionSet) this.writingAt = null;
      this.marks = marksIn(view, this.writingAt);
    },
  }),
  { decorations: ({ marks }) => marks },
);

/** The new line begins with the blanks of the one before it; a line of blanks alone keeps none. */
export const breakLine: StateCommand = ({ state, dispatch }) => {
  if (state.readOnly) return false;
  const { from, to } = state.selection.main;
  const line = state.doc.lineAt(from);
  const before = line.text.slice(0, from - line.from);
  const blanks = /^\s*/.exec(before)?.[0] ?? "";
  const start = blanks === before && to === line.to ? line.from : from;
  const insert = state.lineBreak + blanks;
  dispatch(
    state.update({
      changes: { from: start, to, insert },
      selection: { anchor: start + insert.length },
      scrollIntoView: true,
      userEvent: "input",
    }),
  );
  return true;
};

/**
 * From a paragraph's first character one step back leads to the paragraph before it, whether the
 * indent is in the text or only on the screen.
 */
export const joinParagraphs: StateCommand = ({ state, dispatch }) => {
  const { empty, head } = state.selection.main;
  const line = state.doc.lineAt(head);
  if (state.readOnly || !empty || !/^　{1,2}$/.test(line.text.slice(0, head - line.from))) {
    return false;
  }
  dispatch(
    state.update({
      changes: { from: Math.max(0, line.from - 1), to: head },
      scrollIntoView: true,
      userEvent: "delete.backward",
    }),
  );
  return true;
};

/** Every paragraph begins two characters in; the text itself stays as it is. */
export const indentedParagraphs: Extension = [
  paragraphMarks,
  keymap.of([{ key: "Backspace", run: joinParagraphs }]),
];
