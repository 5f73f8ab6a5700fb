import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./SideColumn.module.css";

/** What is managed at the left and what is merely set or looked up at the right. */
export function SideColumn({
  side,
  className,
  children,
}: {
  side: ReactNode;
  className?: string;
  children: ReactNode;
}) {
  return (
    <div className={classNames(styles.box, className)}>
      <div className={styles.columns}>
        <div className={styles.main}>{children}</div>
        <aside className={styles.side}>{side}</aside>
      </div>
    </div>
  );
}
