import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Toggle.module.css";

export interface ToggleProps
  extends Omit<ComponentProps<"input">, "type" | "checked" | "onChange" | "children"> {
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Beside the control. Without it an `aria-label` names the control. */
  children?: ReactNode;
}

/** For what takes effect at once. */
export function Switch(props: ToggleProps) {
  return <Toggle {...props} role="switch" look="switch" />;
}

/** For what is sent with a form. */
export function Checkbox(props: ToggleProps) {
  return <Toggle {...props} look="checkbox" />;
}

function Toggle({
  checked,
  onChange,
  look,
  className,
  children,
  ...rest
}: ToggleProps & { look: "switch" | "checkbox" }) {
  return (
    <label className={classNames(styles.toggle, className)}>
      <input
        {...rest}
        type="checkbox"
        className={styles[look]}
        checked={checked}
        onChange={(event) => onChange(event.target.checked)}
      />
      {children}
    </label>
  );
}
