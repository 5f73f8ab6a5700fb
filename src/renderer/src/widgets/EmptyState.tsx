import { CircleAlert, RotateCw, Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button.tsx";
import { classNames } from "./classNames.ts";
import styles from "./EmptyState.module.css";
import { Spinner } from "./Spinner.tsx";

export interface EmptyStateProps {
  icon?: ReactNode;
  slogan?: string;
  sloganEn?: string;
  title: ReactNode;
  desc?: ReactNode;
  action?: ReactNode;
}

export function EmptyState({
  icon = <Sparkles size={24} />,
  slogan,
  sloganEn,
  title,
  desc,
  action,
}: EmptyStateProps) {
  return (
    <div className={styles.state}>
      <span className={styles.tile}>{icon}</span>
      {slogan && <p className={styles.slogan}>{slogan}</p>}
      {sloganEn && (
        <p className={styles.sloganEn} lang="en">
          {sloganEn}
        </p>
      )}
      <p className={styles.title}>{title}</p>
      {desc && <p className={styles.desc}>{desc}</p>}
      {action && <div className={styles.action}>{action}</div>}
    </div>
  );
}

export function PageLoading({ label = "加载中…" }: { label?: string }) {
  return (
    <div className={classNames(styles.state, styles.loading)} role="status">
      <span className={styles.spinner}>
        <Spinner size={24} />
      </span>
      <p className={styles.desc}>{label}</p>
    </div>
  );
}

/** What couldn't be loaded, in the failure's own sentence, and the way to try again. */
export function FailedState({ title, onRetry }: { title: ReactNode; onRetry?: () => void }) {
  return (
    <div className={styles.state} role="alert">
      <span className={styles.tile} data-tone="danger">
        <CircleAlert size={24} />
      </span>
      <p className={styles.title}>{title}</p>
      {onRetry && (
        <div className={styles.action}>
          <Button icon={<RotateCw />} onClick={onRetry}>
            重试
          </Button>
        </div>
      )}
    </div>
  );
}
