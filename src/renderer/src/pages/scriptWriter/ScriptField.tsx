import type { Extension } from "@codemirror/state";
import { TextEditor } from "../../editor/TextEditor.tsx";
import type { Keeps } from "../../widgets/textHome.ts";
import styles from "./ScriptField.module.css";

interface ScriptFieldProps {
  /** The key of its `useScriptText`. */
  textKey: string;
  keeps: Keeps;
  text: string;
  onChange: (text: string) => void;
  label: string;
  placeholder: string;
  /** Its height, in lines. */
  lines: number;
  readOnly?: boolean;
  /** The same ones as long as nothing about them changes; one may follow the selection. */
  extensions?: Extension;
}

/** A script in a box of its own. A text put into it from outside is one step of its undo. */
export function ScriptField({ textKey, text, onChange, lines, ...editor }: ScriptFieldProps) {
  return (
    <div className={styles.box} style={{ "--lines": lines } as React.CSSProperties}>
      <TextEditor
        {...editor}
        key={textKey}
        textId={`scriptWriter/${textKey}`}
        value={text}
        onChange={onChange}
        look="script"
        className={styles.editor}
      />
    </div>
  );
}
