import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Notice.module.css";
import type { Tone } from "./tone.ts";

export interface NoticeProps {
  icon?: ReactNode;
  tone?: Tone;
  title?: ReactNode;
  /** At the right end. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** Something to know before going on. In the danger tone it is a failure, and read out at once. */
export function Notice({
  icon,
  tone = "neutral",
  title,
  action,
  className,
  children,
}: NoticeProps) {
  return (
    <div
      className={classNames(styles.notice, className)}
      data-tone={tone}
      role={tone === "danger" ? "alert" : undefined}
    >
      {icon}
      <div className={styles.text}>
        {title && <b>{title}</b>}
        {children && <p>{children}</p>}
      </div>
      {action}
    </div>
  );
}
