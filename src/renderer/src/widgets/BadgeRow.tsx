import type { ReactNode } from "react";
import styles from "./BadgeRow.module.css";

/** Badges and small facts in a row that wraps. */
export function BadgeRow({ children }: { children: ReactNode }) {
  return <div className={styles.badges}>{children}</div>;
}

/** Counts and times, each a `span` that begins with an icon. */
export function FactRow({ children }: { children: ReactNode }) {
  return <p className={styles.facts}>{children}</p>;
}
