import type { ReactNode } from "react";
import { onePress } from "../../../widgets/onePress.ts";
import styles from "./TextFoot.module.css";

/**
 * Below a text: what there is to know of it, and at the right what can be done with it. The second click of two on
 * a dialog that closed may fall there.
 */
export function TextFoot({ about, children }: { about: ReactNode; children?: ReactNode }) {
  return (
    <div className={styles.foot} {...onePress}>
      <div className={styles.about}>{about}</div>
      {children}
    </div>
  );
}
