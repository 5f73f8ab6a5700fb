import type { ReactNode } from "react";
import styles from "./TextFoot.module.css";

/** Below a text: what there is to know of it, and at the right what can be done with it. */
export function TextFoot({ about, children }: { about: ReactNode; children?: ReactNode }) {
  return (
    <div className={styles.foot}>
      <div className={styles.about}>{about}</div>
      {children}
    </div>
  );
}
