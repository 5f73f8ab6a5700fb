import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Form.module.css";

interface FormProps {
  /** Called by Enter in a field and by a button of the type "submit". */
  onSubmit?: () => void;
  /** For a button outside that submits it, such as a dialog's. */
  id?: string;
  className?: string;
  children: ReactNode;
}

/** Fields, one below the other. */
export function Form({ onSubmit, id, className, children }: FormProps) {
  const look = classNames(styles.form, className);
  if (!onSubmit) return <div className={look}>{children}</div>;
  return (
    <form
      // Whoever takes the fields judges them, and says so in the page's own words.
      noValidate
      id={id}
      className={look}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {children}
    </form>
  );
}

/** Fields that share a line while there is room. */
export function FormRow({ className, children }: { className?: string; children: ReactNode }) {
  return <div className={classNames(styles.row, className)}>{children}</div>;
}

/** Buttons and what they brought about, below a form. Those that end it stand at its right end. */
export function FormActions({ end, children }: { end?: ReactNode; children?: ReactNode }) {
  return (
    <div className={styles.actions}>
      {children}
      {end && <div className={styles.end}>{end}</div>}
    </div>
  );
}
