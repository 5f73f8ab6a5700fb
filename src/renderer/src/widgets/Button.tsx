import type { ComponentProps, ReactNode } from "react";
import styles from "./Button.module.css";
import { classNames } from "./classNames.ts";
import { Spinner } from "./Spinner.tsx";
import { useBusyFocus } from "./useBusyFocus.ts";
import { type Missing, useMissing } from "./useMissing.tsx";

export interface ButtonProps extends ComponentProps<"button"> {
  /** One primary button to a view; "danger" deletes, "quiet" stands in running text or cards. */
  variant?: "primary" | "plain" | "quiet" | "danger" | "quiet-danger";
  size?: "md" | "sm";
  icon?: ReactNode;
  /** After the label, for arrows that lead on. */
  endIcon?: ReactNode;
  /** Disables the button and turns a spinner in the icon's place. */
  busy?: boolean;
  /** Shown in place of the label while busy. */
  busyText?: string;
  /** What has to be done first: greys the button, which then says so. */
  missing?: Missing;
}

export function Button({
  variant = "plain",
  size = "md",
  icon,
  endIcon,
  busy = false,
  busyText,
  missing,
  disabled,
  className,
  children,
  ...rest
}: ButtonProps) {
  const isOff = disabled || busy;
  useBusyFocus(isOff);
  const { props, hint } = useMissing(!isOff && missing);
  return (
    <>
      <button
        type="button"
        {...rest}
        {...props}
        className={classNames(styles.button, styles[variant], styles[size], className)}
        disabled={isOff}
        aria-busy={busy || undefined}
      >
        {busy ? <Spinner /> : icon}
        <span
          className={styles.label}
          data-idle={busy && busyText && typeof children === "string" ? children : undefined}
        >
          {busy && busyText ? busyText : children}
        </span>
        {endIcon}
      </button>
      {hint}
    </>
  );
}
