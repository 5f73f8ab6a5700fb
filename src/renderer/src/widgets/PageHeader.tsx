import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./PageHeader.module.css";

export interface PageHeaderProps {
  /** In front of the names. */
  mark?: ReactNode;
  /** A small label over the title. */
  eyebrow?: ReactNode;
  title: ReactNode;
  /** Beside the title: badges. */
  aside?: ReactNode;
  desc?: ReactNode;
  actions?: ReactNode;
  /** In the middle: tabs. */
  children?: ReactNode;
  className?: string;
}

export function PageHeader({
  mark,
  eyebrow,
  title,
  aside,
  desc,
  actions,
  children,
  className,
}: PageHeaderProps) {
  return (
    <div className={styles.place}>
      <header className={classNames(styles.header, className)}>
        {mark && <span className={styles.mark}>{mark}</span>}
        <div className={styles.names}>
          {eyebrow && <p className={styles.eyebrow}>{eyebrow}</p>}
          <div className={styles.line}>
            <h1 className={styles.title}>{title}</h1>
            {aside}
          </div>
          {desc && (
            <p className={styles.desc} title={typeof desc === "string" ? desc : undefined}>
              {desc}
            </p>
          )}
        </div>
        {children}
        {actions && <div className={styles.actions}>{actions}</div>}
      </header>
    </div>
  );
}
