import type { ReactNode } from "react";
import styles from "./SidePanel.module.css";

/** The list column that a page draws between the rail and its main area. */
export function SubPanel({
  eyebrow,
  title,
  actions,
  children,
}: {
  eyebrow?: ReactNode;
  title: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}) {
  return (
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
  );
}
