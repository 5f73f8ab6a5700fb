import { type ReactNode, useId } from "react";
import styles from "./ChoiceRow.module.css";

/** Chips or buttons under a word that tells what they choose. */
export function ChoiceRow({ label, children }: { label: string; children: ReactNode }) {
  const labelId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a legend can't be spaced like other labels
    <div role="group" aria-labelledby={labelId} className={styles.choice}>
      <p id={labelId}>{label}</p>
      <div>{children}</div>
    </div>
  );
}
