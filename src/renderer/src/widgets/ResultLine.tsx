import { Check, X } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./ResultLine.module.css";
import { useIntoView } from "./useIntoView.ts";

export interface ResultLineProps {
  ok: boolean;
  /** What to mend, below a failure. */
  hint?: ReactNode;
  children: ReactNode;
}

/** How a test or another short action went: beside its button, until the next one. */
export function ResultLine({ ok, hint, children }: ResultLineProps) {
  const line = useIntoView<HTMLDivElement>();
  return (
    <div ref={line} className={styles.result} data-tone={ok ? "success" : "danger"} role="status">
      {ok ? <Check aria-hidden /> : <X aria-hidden />}
      <div>
        {hint ? (
          <>
            <p
              className={styles.answer}
              title={typeof children === "string" ? children : undefined}
            >
              {children}
            </p>
            <p className={styles.hint}>{hint}</p>
          </>
        ) : (
          <p>{children}</p>
        )}
      </div>
    </div>
  );
}
