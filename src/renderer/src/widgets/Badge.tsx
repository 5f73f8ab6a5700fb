import type { ReactNode } from "react";
import styles from "./Badge.module.css";
import { classNames } from "./classNames.ts";
import type { Tone } from "./tone.ts";

export interface BadgeProps {
  tone?: Tone;
  /** Filled softly instead of outlined, for a small word that should catch the eye. */
  soft?: boolean;
  icon?: ReactNode;
  title?: string;
  className?: string;
  children: ReactNode;
}

export function Badge({
  tone = "neutral",
  soft = false,
  icon,
  title,
  className,
  children,
}: BadgeProps) {
  return (
    <span
      className={classNames(styles.badge, soft && styles.soft, className)}
      data-tone={tone}
      title={title}
    >
      {icon}
      {children}
    </span>
  );
}
