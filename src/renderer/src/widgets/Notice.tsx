import { TriangleAlert } from "lucide-react";
import type { ReactNode, Ref } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Notice.module.css";
import { onePress } from "./onePress.ts";
import type { Tone } from "./tone.ts";
import { useFocusBeside } from "./useFocusReturn.ts";

export interface NoticeProps {
  /** Warnings and failures have one of their own. */
  icon?: ReactNode;
  tone?: Tone;
  title?: ReactNode;
  /** At the right end. */
  action?: ReactNode;
  /** Read out at once, as failures are. */
  isUrgent?: boolean;
  className?: string;
  ref?: Ref<HTMLDivElement>;
  children?: ReactNode;
}

/** Something to know before going on. In the danger tone it is a failure. */
export function Notice({
  tone = "neutral",
  icon = tone === "danger" || tone === "warning" ? <TriangleAlert aria-hidden /> : undefined,
  title,
  action,
  isUrgent = tone === "danger",
  className,
  ref,
  children,
}: NoticeProps) {
  useFocusBeside();
  return (
    <div
      ref={ref}
      className={classNames(styles.notice, className)}
      data-tone={tone}
      role={isUrgent ? "alert" : undefined}
      {...onePress}
    >
      <div className={styles.words}>
        {icon}
        <div className={styles.text}>
          {title && <b>{title}</b>}
          {children && <p>{children}</p>}
        </div>
      </div>
      {action}
    </div>
  );
}
