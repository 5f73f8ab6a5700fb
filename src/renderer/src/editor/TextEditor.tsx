import { EditorState, type Extension } from "@codemirror/state";
import { EditorView, placeholder as placeholderText } from "@codemirror/view";
import {
  type Ref,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { classNames } from "../widgets/classNames.ts";
import type { SavedBy } from "../widgets/savedBy.ts";
import { indentedParagraphs } from "./paragraphs.ts";
import { SearchPanel } from "./SearchPanel.tsx";
import type { OpenSearch } from "./search.ts";
import styles from "./TextEditor.module.css";
import { openText, type TextView } from "./textView.ts";

export interface TextEditorHandle {
  /**
   * Takes the keys where the text was left; one that nobody has been in is only scrolled by them, unless
   * it is opened to be written.
   */
  focus: (toWrite?: boolean) => void;
}

export interface TextEditorProps {
  ref?: Ref<TextEditorHandle>;
  /**
   * Names the text: its earlier forms, the caret and the place in view are remembered under it while the
   * program runs. An editor shows one text only; another one needs another `key`.
   */
  textId: string;
  /** Where the text lives while it is written. */
  savedBy: SavedBy;
  value: string;
  onChange: (text: string) => void;
  /** The accessible name. */
  label: string;
  placeholder?: string;
  /** "source" alone keeps its long lines. */
  look: "prose" | "script" | "document" | "source";
  /** The same text may be written in another editor meanwhile; this one stays at its place then. */
  shared?: boolean;
  /** Shows the text and takes no keys. */
  readOnly?: boolean;
  /** The same ones as long as nothing about them changes. */
  extensions?: Extension;
  className?: string;
}

const NO_EXTENSIONS: Extension = [];

/** A page to write on, for texts of any length. */
export function TextEditor({
  ref,
  textId,
  value,
  onChange,
  label,
  placeholder = "",
  look,
  shared = false,
  readOnly = false,
  extensions = NO_EXTENSIONS,
  className,
}: TextEditorProps) {
  const box = useRef<HTMLDivElement>(null);
  const text = useRef<TextView>(null);
  const [search, setSearch] = useState<OpenSearch | null>(null);
  const onType = useEffectEvent(onChange);
  const firstValue = useEffectEvent(() => value);

  useLayoutEffect(() => {
    if (!box.current) return;
    const opened = openText({
      parent: box.current,
      textId,
      text: firstValue(),
      shared,
      onType: (next) => onType(next),
      onSearch: setSearch,
    });
    text.current = opened;
    return () => opened.close();
  }, [textId, shared]);

  useLayoutEffect(() => {
    text.current?.configure([
      EditorView.contentAttributes.of({ "aria-label": label }),
      placeholderText(placeholder),
      EditorState.readOnly.of(readOnly),
      look === "source" ? [] : EditorView.lineWrapping,
      look === "prose" ? indentedParagraphs : [],
      extensions,
    ]);
  }, [label, placeholder, look, readOnly, extensions]);

  // Before the next key can come: an older text must not be shown over a newer one.
  useLayoutEffect(() => text.current?.show(value), [value]);

  useImperativeHandle(ref, () => ({ focus: (toWrite) => text.current?.focus(toWrite) }), []);

  return (
    <div ref={box} className={classNames(styles.editor, styles[look], className)}>
      {search && createPortal(<SearchPanel {...search} />, search.place)}
    </div>
  );
}
