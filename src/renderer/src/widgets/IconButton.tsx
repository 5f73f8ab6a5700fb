import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./IconButton.module.css";
import { Spinner } from "./Spinner.tsx";
import { useBusyFocus } from "./useBusyFocus.ts";

export interface IconButtonProps extends Omit<ComponentProps<"button">, "children"> {
  icon: ReactNode;
  /** The accessible name, and the tooltip unless `title` gives another. */
  label: string;
  size?: "md" | "sm";
  tone?: "plain" | "danger";
  /** For a button that switches something on and off. */
  pressed?: boolean;
  busy?: boolean;
}

export function IconButton({
  icon,
  label,
  size = "md",
  tone = "plain",
  pressed,
  busy = false,
  disabled,
  className,
  ...rest
}: IconButtonProps) {
  useBusyFocus(busy);
  return (
    <button
      type="button"
      title={label}
      {...rest}
      className={classNames(styles.button, styles[size], styles[tone], className)}
      aria-label={label}
      aria-pressed={pressed}
      aria-busy={busy || undefined}
      disabled={disabled || busy}
    >
      {busy ? <Spinner /> : icon}
    </button>
  );
}
