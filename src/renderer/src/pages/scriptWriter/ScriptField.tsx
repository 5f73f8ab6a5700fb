import type { Extension } from "@codemirror/state";
import { TextEditor } from "../../editor/TextEditor.tsx";
import { FieldWayBack, type FieldWayBackProps } from "../../studio/FieldWayBack.tsx";
import type { SavedBy } from "../../widgets/savedBy.ts";
import styles from "./ScriptField.module.css";

/** A text and what others took the place of there, from the store that holds both. */
export interface FieldText extends FieldWayBackProps {
  textKey: string;
  savedBy: SavedBy;
  text: string;
  onType: (text: string) => void;
}

interface ScriptFieldProps {
  field: FieldText;
  label: string;
  placeholder: string;
  /** Its height, in lines. */
  lines: number;
  /** The same ones as long as nothing about them changes; one may follow the selection. */
  extensions?: Extension;
}

/** A script in a box of its own. A text put into it from outside is one step of its undo. */
export function ScriptField({ field, lines, ...editor }: ScriptFieldProps) {
  const { textKey, savedBy, text, onType, ...replaced } = field;
  return (
    <>
      <FieldWayBack {...replaced} />
      <div className={styles.box} style={{ "--lines": lines } as React.CSSProperties}>
        <TextEditor
          {...editor}
          key={textKey}
          textId={`scriptWriter/${textKey}`}
          savedBy={savedBy}
          value={text}
          onChange={onType}
          look="script"
          className={styles.editor}
        />
      </div>
    </>
  );
}
