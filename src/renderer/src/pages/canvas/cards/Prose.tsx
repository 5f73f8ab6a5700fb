import type { ReactNode } from "react";
import styles from "./cardBody.module.css";

/** What a creator wrote, cut after so many lines. */
export function Prose({ lines, children }: { lines: number; children: ReactNode }) {
  return (
    <p className={styles.prose} style={{ WebkitLineClamp: lines }}>
      {children}
    </p>
  );
}
