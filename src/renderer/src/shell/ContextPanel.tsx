import type { ReactNode } from "react";
import { useUi } from "../stores/ui/ui.ts";
import styles from "./SidePanel.module.css";

/** The column at the right of the page, there only while the user has it open. */
export function ContextPanel({
  title,
  actions,
  children,
}: {
  title: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}) {
  const open = useUi((state) => state.ctxOpen);
  if (!open) return null;
  return (
    <aside className={styles.context} aria-label="上下文面板">
      <header className={styles.head}>
        <div className={styles.names}>
          <h2>{title}</h2>
        </div>
        {actions}
      </header>
      <div className={styles.body}>{children}</div>
    </aside>
  );
}
