import type { ReactNode } from "react";
import { classNames } from "../widgets/classNames.ts";
import styles from "./FoldingColumn.module.css";

/**
 * A column at the left of the page. In a narrow window, and in most windows beside a text, only a strip of
 * it stays, which opens under the pointer or the keyboard's focus.
 */
export function FoldingColumn({
  besideText = false,
  children,
}: {
  besideText?: boolean;
  children: ReactNode;
}) {
  return (
    <div className={classNames(styles.place, besideText && styles.besideText)}>{children}</div>
  );
}
