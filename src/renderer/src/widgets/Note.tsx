import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Note.module.css";
import type { Tone } from "./tone.ts";

export interface NoteProps {
  icon?: ReactNode;
  /** Colours the icon. */
  tone?: Tone;
  className?: string;
  children: ReactNode;
}

/** Small print below what it speaks of. */
export function Note({ icon, tone = "neutral", className, children }: NoteProps) {
  return (
    <p className={classNames(styles.note, className)} data-tone={tone}>
      {icon}
      <span>{children}</span>
    </p>
  );
}
