import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Row.module.css";

export interface RowProps extends Omit<ComponentProps<"div">, "title"> {
  title: ReactNode;
  /** A second, fainter line. */
  detail?: ReactNode;
  icon?: ReactNode;
  /** Badges and marks at the right end. */
  trailing?: ReactNode;
  /** Buttons of their own: a press on them doesn't press the row. */
  actions?: ReactNode;
  /** Keeps the actions out of sight until the row is pointed at, focused or current. */
  quietActions?: boolean;
  /** The gold mark; "page" for the item of the page shown. */
  current?: boolean | "page";
  tooltip?: string;
  onPress?: () => void;
}

export function Row({
  title,
  detail,
  icon,
  trailing,
  actions,
  quietActions = false,
  current = false,
  tooltip,
  onPress,
  className,
  ...rest
}: RowProps) {
  const content = (
    <>
      {icon}
      <span className={styles.text}>
        <span className={styles.title}>{title}</span>
        {detail && <span className={styles.detail}>{detail}</span>}
      </span>
      {trailing}
    </>
  );
  return (
    <div
      {...rest}
      className={classNames(
        styles.row,
        current && styles.current,
        quietActions && styles.quiet,
        className,
      )}
    >
      {onPress ? (
        <button
          type="button"
          className={styles.main}
          aria-current={current || undefined}
          title={tooltip}
          onClick={onPress}
        >
          {content}
        </button>
      ) : (
        <div className={styles.main} title={tooltip}>
          {content}
        </div>
      )}
      {actions && <div className={styles.actions}>{actions}</div>}
    </div>
  );
}
