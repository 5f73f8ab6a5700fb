import { type ReactNode, useId } from "react";
import styles from "./SwitchRow.module.css";
import { Switch } from "./Toggle.tsx";

export interface SwitchRowProps {
  label: ReactNode;
  hint?: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Where the label alone doesn't name the switch. */
  "aria-label"?: string;
}

/** A switch at the right end of a line that says what it does. */
export function SwitchRow({ label, hint, "aria-label": name, ...control }: SwitchRowProps) {
  const id = useId();
  return (
    <div className={styles.row}>
      <div className={styles.text}>
        <p id={id}>{label}</p>
        {hint && <p id={`${id}hint`}>{hint}</p>}
      </div>
      <Switch
        {...control}
        aria-label={name}
        aria-labelledby={name ? undefined : id}
        aria-describedby={hint ? `${id}hint` : undefined}
      />
    </div>
  );
}
