import { classNames } from "../../widgets/classNames.ts";
import styles from "./TextBlock.module.css";

/** A text to take along: a prompt, or commands. */
export function TextBlock({ text, code = false }: { text: string; code?: boolean }) {
  return <pre className={classNames(styles.block, code && styles.code)}>{text}</pre>;
}
