import type { ReactNode } from "react";
import { classNames } from "../../widgets/classNames.ts";
import styles from "./FocusedPart.module.css";
import type { FocusRequest } from "./useFocusRequest.ts";

/** Around a part of the settings that other pages lead to. */
export function FocusedPart({ focus, children }: { focus: FocusRequest; children: ReactNode }) {
  return (
    <div
      ref={focus.anchor}
      className={classNames(styles.part, focus.highlighted && styles.highlighted)}
    >
      {children}
    </div>
  );
}
