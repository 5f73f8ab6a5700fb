import styles from "./CodeLine.module.css";
import { classNames } from "./classNames.ts";

/** A path, an address or a key as the machine writes it; a long one ends in "…". */
export function CodeLine({
  text,
  title = text,
  className,
}: {
  text: string;
  title?: string;
  className?: string;
}) {
  return (
    <p className={classNames(styles.code, className)} title={title}>
      {text}
    </p>
  );
}
