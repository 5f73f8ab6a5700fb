/*
 * Makes double presses and word keys go by words, Chinese ones included. A press finds its words
 * through wordAt, which cuts the line with a segmenter; the keys run CodeMirror's subword
 * commands, and deleting first selects with one of them.
 */
import {
  cursorSubwordBackward,
  cursorSubwordForward,
  selectSubwordBackward,
  selectSubwordForward,
} from "@codemirror/commands";
import { EditorSelection, type EditorState, type Extension } from "@codemirror/state";
import { type Command, EditorView, keymap } from "@codemirror/view";

const segmenter = new Intl.Segmenter("zh", { granularity: "word" });

/** The word around a place; Chinese writes none apart. */
export function wordAt({ doc }: EditorState, place: number): { from: number; to: number } {
  const line = doc.lineAt(place);
  // At the end of a line no word contains the place, so the last one is taken: in a line from 10
  // to 14, place 14 looks up index 3. An empty line gives index -1 and so no word.
  const word = segmenter.segment(line.text).containing(Math.min(place, line.to - 1) - line.from);
  if (!word) return { from: place, to: place };
  const from = line.from + word.index;
  return { from, to: from + word.segment.length };
}

/** A double press chooses a word; drawn on, it takes whole words. */
const wordPresses = EditorView.mouseSelectionStyle.of((view, { detail, clientX, clientY }) => {
  // Null leaves other presses to the editor's own handling.
  if (detail !== 2) return null;
  let anchor = view.posAtCoords({ x: clientX, y: clientY }, false);
  return {
    get(event) {
      const head = view.posAtCoords({ x: event.clientX, y: event.clientY }, false);
      // Drawn backwards, the selection runs from the end of the first word to the start of the
      // last, so the pressed word stays whole.
      const [first, last] = [wordAt(view.state, anchor), wordAt(view.state, head)];
      return head < anchor
        ? EditorSelection.single(first.to, last.from)
        : EditorSelection.single(first.from, last.to);
    },
    // The text may change during the press; the anchor moves along with it.
    update({ changes }) {
      anchor = changes.mapPos(anchor);
    },
  };
});

const deleteBy =
  (select: Command): Command =>
  (view) => {
    if (view.state.readOnly) return false;
    // The command dispatches its selection, so view.state is read afresh below.
    if (view.state.selection.main.empty) select(view);
    view.dispatch(view.state.replaceSelection(""), {
      scrollIntoView: true,
      userEvent: "delete.selection",
    });
    return true;
  };

const wordKeys = keymap.of([
  {
    key: "Mod-ArrowLeft",
    mac: "Alt-ArrowLeft",
    run: cursorSubwordBackward,
    shift: selectSubwordBackward,
  },
  {
    key: "Mod-ArrowRight",
    mac: "Alt-ArrowRight",
    run: cursorSubwordForward,
    shift: selectSubwordForward,
  },
  { key: "Mod-Backspace", mac: "Alt-Backspace", run: deleteBy(selectSubwordBackward) },
  { key: "Mod-Delete", mac: "Alt-Delete", run: deleteBy(selectSubwordForward) },
]);

/** Keys and presses that go by words know Chinese ones. */
export const chineseWords: Extension = [wordPresses, wordKeys];
