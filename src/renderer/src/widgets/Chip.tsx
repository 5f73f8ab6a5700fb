import type { ComponentProps, ReactNode } from "react";
import styles from "./Chip.module.css";
import { classNames } from "./classNames.ts";

export interface ChipProps extends ComponentProps<"button"> {
  icon?: ReactNode;
  /** Set on chips that choose something; a chip that only leads somewhere has none. */
  pressed?: boolean;
  count?: number;
  size?: "md" | "sm";
}

export function Chip({
  icon,
  pressed,
  count,
  size = "md",
  className,
  children,
  ...rest
}: ChipProps) {
  return (
    <button
      type="button"
      {...rest}
      className={classNames(styles.chip, styles[size], className)}
      aria-pressed={pressed}
    >
      {icon}
      {children}
      {count !== undefined && <span className={styles.count}>{count}</span>}
    </button>
  );
}
