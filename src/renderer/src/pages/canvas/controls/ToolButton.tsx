import type { ComponentProps, ReactNode } from "react";
import { classNames } from "../../../widgets/classNames.ts";
import { takeFocus } from "../stage/stagePoint.ts";
import styles from "./ToolButton.module.css";

/** A button of the bars on the stage; its label is its tooltip. */
export function ToolButton({
  icon,
  label,
  active,
  className,
  children,
  ...rest
}: Omit<ComponentProps<"button">, "title"> & {
  icon?: ReactNode;
  label: string;
  /** Pressed, of a button that switches something. */
  active?: boolean;
}) {
  return (
    <button
      type="button"
      {...rest}
      className={classNames(styles.button, className)}
      title={label}
      // Words on the button are its name.
      aria-label={children ? undefined : label}
      aria-pressed={active}
      // The next Space is meant for the canvas again.
      onMouseDown={(event) => {
        event.preventDefault();
        takeFocus(null);
      }}
    >
      {icon}
      {children}
    </button>
  );
}
