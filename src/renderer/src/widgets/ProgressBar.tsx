import { classNames } from "./classNames.ts";
import styles from "./ProgressBar.module.css";
import type { Tone } from "./tone.ts";

export interface ProgressBarProps {
  /** 0 to 100. */
  value: number;
  /** The accessible name. */
  label: string;
  tone?: Tone;
  /** The least width shown, in percent: a run that has just begun is to be seen too. */
  floor?: number;
  className?: string;
}

export function ProgressBar({
  value,
  label,
  tone = "gold",
  floor = 0,
  className,
}: ProgressBarProps) {
  const percent = Math.min(100, Math.max(0, value));
  return (
    <div
      className={classNames(styles.track, className)}
      data-tone={tone}
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
    >
      <div className={styles.bar} style={{ width: `${Math.max(floor, percent)}%` }} />
    </div>
  );
}
