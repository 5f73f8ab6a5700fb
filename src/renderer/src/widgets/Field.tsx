import { createContext, type ReactNode, useContext, useId } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Field.module.css";

interface FieldLinks {
  controlId: string;
  labelId: string;
  noteId?: string;
  invalid: boolean;
}

const FieldContext = createContext<FieldLinks | null>(null);

/** Ties a control to the label and the hint of the field around it. */
export function useFieldProps() {
  const field = useContext(FieldContext);
  if (!field) return {};
  return {
    id: field.controlId,
    "aria-describedby": field.noteId,
    "aria-invalid": field.invalid || undefined,
  };
}

/** The same for a control made of several buttons, which a label can't point at. */
export function useFieldGroupProps() {
  const field = useContext(FieldContext);
  return field ? { "aria-labelledby": field.labelId, "aria-describedby": field.noteId } : {};
}

export interface FieldProps {
  label: ReactNode;
  /** At the right end of the label's line: a value, a badge, a small button. */
  aside?: ReactNode;
  hint?: ReactNode;
  /** Stands in the hint's place. */
  error?: ReactNode;
  className?: string;
  /** One control. */
  children: ReactNode;
}

export function Field({ label, aside, hint, error, className, children }: FieldProps) {
  const id = useId();
  const note = error || hint;
  const links: FieldLinks = {
    controlId: id,
    labelId: `${id}label`,
    noteId: note ? `${id}note` : undefined,
    invalid: Boolean(error),
  };
  return (
    <div className={classNames(styles.field, className)}>
      <div className={styles.head}>
        <label id={links.labelId} htmlFor={id}>
          {label}
        </label>
        {aside && <span className={styles.aside}>{aside}</span>}
      </div>
      <FieldContext value={links}>{children}</FieldContext>
      {note && (
        <p id={links.noteId} className={error ? styles.error : styles.hint}>
          {note}
        </p>
      )}
    </div>
  );
}
