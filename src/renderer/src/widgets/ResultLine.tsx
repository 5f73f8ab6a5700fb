import { Check, X } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import styles from "./ResultLine.module.css";

export interface ResultLineProps {
  ok: boolean;
  /** What to mend, below a failure. */
  hint?: ReactNode;
  children: ReactNode;
}

/** How a test or another short action went: beside its button, until the next one. */
export function ResultLine({ ok, hint, children }: ResultLineProps) {
  const line = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Its answer, a promise in newer engines, is none for React.
    line.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <div ref={line} className={styles.result} data-tone={ok ? "success" : "danger"} role="status">
      {ok ? <Check aria-hidden /> : <X aria-hidden />}
      <div>
        <p>{children}</p>
        {hint && <p className={styles.hint}>{hint}</p>}
      </div>
    </div>
  );
}
