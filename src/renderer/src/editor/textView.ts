import { history, historyKeymap, standardKeymap } from "@codemirror/commands";
import { closeSearchPanel } from "@codemirror/search";
import { Compartment, EditorState, type Extension, StateEffect } from "@codemirror/state";
import { EditorView, keymap, runScopeHandlers } from "@codemirror/view";
import { withPlainBreaks } from "../../../shared/text.ts";
import { fromOutside, replaceText } from "./outsideText.ts";
import { breakLine } from "./paragraphs.ts";
import { type OpenSearch, textSearch } from "./search.ts";
import { keepTextStill } from "./stillText.ts";
import { leftText, rememberText } from "./textMemory.ts";
import { chineseWords } from "./words.ts";

const UNDO_STEPS = 1000;
/** Kept free above and below the caret's line. */
const CARET_MARGIN = 40;

export interface TextViewOptions {
  parent: HTMLElement;
  /** Names the text in the memory of texts left. */
  textId: string;
  text: string;
  /** The text may be open in another editor too. */
  shared: boolean;
  onType: (text: string) => void;
  onSearch: (search: OpenSearch | null) => void;
}

export interface TextView {
  /** Shows the text that the outside has, unless it came from here. */
  show: (text: string) => void;
  configure: (extension: Extension) => void;
  /** Takes the keys; `toWrite` puts the caret even into a text that nobody has been in. */
  focus: (toWrite?: boolean) => void;
  /** Remembers the text as it was left. */
  close: () => void;
}

/** With nothing chosen these would take the whole line. */
const copyNothing = ({ state }: EditorView) => state.selection.main.empty;

const KEYS = keymap.of([
  { key: "Enter", run: breakLine, shift: breakLine },
  { key: "Mod-c", run: copyNothing },
  { key: "Mod-x", run: copyNothing },
  ...historyKeymap,
  ...standardKeymap,
]);

/** Styles written by the editor count as the page's own. */
const styleNonce = () => document.querySelector<HTMLElement>("style[nonce]")?.nonce ?? "";

export function openText({
  parent,
  textId,
  text,
  shared,
  onType,
  onSearch,
}: TextViewOptions): TextView {
  const configuration = new Compartment();
  const left = leftText(textId);
  /** The text as the outside has it. */
  let known = text;
  /** It came while an input method was composing, and is shown when that is over. */
  let isWaiting = false;
  let wasEntered = left?.wasEntered ?? false;

  function showWaiting(): void {
    if (!isWaiting || view.compositionStarted) return;
    isWaiting = false;
    replaceText(view, known, shared);
  }

  const extensions = [
    EditorView.cspNonce.of(styleNonce()),
    configuration.of([]),
    EditorView.scrollMargins.of(() => ({ top: CARET_MARGIN, bottom: CARET_MARGIN })),
    history({ minDepth: UNDO_STEPS }),
    textSearch(onSearch),
    chineseWords,
    KEYS,
    EditorView.clipboardInputFilter.of(withPlainBreaks),
    EditorView.domEventHandlers({
      // The engine puts the caret before the first character when the Tab key leads here.
      // A letter may have been written here already: it is read first, or it would be lost.
      focus: (_, view) => queueMicrotask(() => view.hasFocus && view.focus()),
      compositionend: () => void setTimeout(showWaiting),
    }),
    EditorView.updateListener.of(({ view, docChanged, transactions, state }) => {
      wasEntered ||= view.hasFocus;
      if (!docChanged || isWaiting) return;
      if (transactions.some((transaction) => transaction.annotation(fromOutside))) return;
      known = state.doc.toString();
      onType(known);
    }),
  ];

  const doc = withPlainBreaks(text);
  const view = new EditorView({
    parent,
    state: left
      ? left.state.update({ effects: StateEffect.reconfigure.of(extensions) }).state
      : EditorState.create({ doc, selection: { anchor: doc.length }, extensions }),
    scrollTo: left?.scroll,
  });
  replaceText(view, text, shared);
  const letMove = keepTextStill(view, CARET_MARGIN);
  // The text can be searched while it is only read, too.
  view.scrollDOM.addEventListener("keydown", (event) => {
    if (event.target !== view.scrollDOM) return;
    if (runScopeHandlers(view, event, "search-panel")) event.preventDefault();
  });

  return {
    show(next) {
      if (next === known) return;
      known = next;
      isWaiting = view.compositionStarted;
      if (!isWaiting) replaceText(view, next, shared);
    },

    configure: (extension) => view.dispatch({ effects: configuration.reconfigure(extension) }),

    focus(toWrite = false) {
      // Where nobody has written yet, a key pressed by chance is not to change the text.
      if (toWrite || wasEntered || view.state.doc.length === 0) view.focus();
      else view.scrollDOM.focus({ preventScroll: true });
    },

    close() {
      isWaiting = false;
      letMove();
      closeSearchPanel(view);
      rememberText(textId, { state: view.state, scroll: view.scrollSnapshot(), wasEntered });
      view.destroy();
    },
  };
}
