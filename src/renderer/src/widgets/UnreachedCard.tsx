import { RefreshCw, Unplug } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button.tsx";
import { EmptyCard } from "./EmptyCard.tsx";
import { Spinner } from "./Spinner.tsx";
import styles from "./UnreachedCard.module.css";
import { useFocusBeside } from "./useFocusReturn.ts";

/** Stands in the place of a list whose server didn't answer, also while it is asked again. */
export function UnreachedCard({
  title,
  reason,
  busy,
  onRetry,
  children,
}: {
  title: string;
  reason: string;
  busy: boolean;
  onRetry: () => void;
  /** Quiet buttons: what can be done without the server. */
  children?: ReactNode;
}) {
  useFocusBeside();
  return (
    <div role="alert">
      <EmptyCard
        icon={<Unplug aria-hidden />}
        title={title}
        desc={reason}
        action={
          <>
            {/* Stays enabled: the card may go while it has the focus, which is then handed on. */}
            <Button
              variant="primary"
              icon={busy ? <Spinner /> : <RefreshCw />}
              onClick={() => !busy && onRetry()}
            >
              重新连接
            </Button>
            {children && <div className={styles.others}>{children}</div>}
          </>
        }
      />
    </div>
  );
}
