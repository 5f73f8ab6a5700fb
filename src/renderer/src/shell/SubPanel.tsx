import type { ReactNode } from "react";
import { FoldingColumn } from "./FoldingColumn.tsx";
import styles from "./SidePanel.module.css";

/** The list column that a page draws between the rail and its main area. */
export function SubPanel({
  eyebrow,
  title,
  actions,
  besideText,
  children,
}: {
  eyebrow?: ReactNode;
  title: ReactNode;
  actions?: ReactNode;
  besideText?: boolean;
  children: ReactNode;
}) {
  return (
    <FoldingColumn besideText={besideText}>
      <section className={styles.list}>
        <header className={styles.head}>
          <div className={styles.names}>
            {eyebrow && <p>{eyebrow}</p>}
            <h2>{title}</h2>
          </div>
          {actions}
        </header>
        <div className={styles.body}>{children}</div>
      </section>
    </FoldingColumn>
  );
}
