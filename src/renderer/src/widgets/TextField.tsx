import { type ClipboardEvent, type ComponentProps, useId } from "react";
import { withPlainBreaks } from "../../../shared/text.ts";
import { classNames } from "./classNames.ts";
import { useFieldProps } from "./Field.tsx";
import type { SavedBy } from "./savedBy.ts";
import styles from "./TextField.module.css";

export interface TextFieldProps extends Omit<ComponentProps<"input">, "value" | "onChange"> {
  value: string;
  onChange: (text: string) => void;
  /** For what a machine reads: a fixed-width face, no spell check. */
  code?: boolean;
  /** Offered while typing; any other text may be typed too. */
  suggestions?: readonly string[];
}

export function TextField({
  value,
  onChange,
  code = false,
  suggestions,
  className,
  ...rest
}: TextFieldProps) {
  const listId = useId();
  return (
    <>
      <input
        type="text"
        {...useFieldProps()}
        {...(code && { spellCheck: false })}
        {...(suggestions && { list: listId })}
        {...rest}
        className={classNames(styles.control, code && styles.code, className)}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      {suggestions && (
        <datalist id={listId}>
          {suggestions.map((suggestion) => (
            <option key={suggestion} value={suggestion} />
          ))}
        </datalist>
      )}
    </>
  );
}

export interface PlainTextAreaProps extends Omit<ComponentProps<"textarea">, "value" | "onChange"> {
  /** Where its text lives while it is written. */
  savedBy: SavedBy;
  value: string;
  onChange: (text: string) => void;
}

/** The engine shows the soft line breaks of office programs as boxes, or joins the lines. */
function pasteLines(event: ClipboardEvent) {
  const text = event.clipboardData.getData("text/plain");
  if (!/[\v\u2028\u2029]/.test(text)) return;
  event.preventDefault();
  // The one way that leaves the paste to be undone.
  document.execCommand("insertText", false, withPlainBreaks(text));
}

/** A field for longer text without a look of its own. */
export function PlainTextArea({ savedBy: _, onChange, ...rest }: PlainTextAreaProps) {
  return (
    // biome-ignore lint/correctness/noRestrictedElements: the one place that sees to `savedBy`
    <textarea onPaste={pasteLines} {...rest} onChange={(event) => onChange(event.target.value)} />
  );
}

export interface TextAreaProps extends PlainTextAreaProps {
  /** For what a machine reads: a fixed-width face, no spell check. */
  code?: boolean;
}

export function TextArea({ code = false, className, ...rest }: TextAreaProps) {
  return (
    <PlainTextArea
      rows={3}
      {...useFieldProps()}
      {...(code && { spellCheck: false })}
      {...rest}
      className={classNames(styles.control, styles.area, code && styles.code, className)}
    />
  );
}
