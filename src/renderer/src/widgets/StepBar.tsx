import { Check } from "lucide-react";
import styles from "./StepBar.module.css";

export interface WizardStep {
  id: number;
  label: string;
  desc?: string;
}

interface StepBarProps {
  steps: readonly WizardStep[];
  current: number;
  /** The furthest step that can be chosen; by default the current one. */
  maxReached?: number;
  onSelect?: (id: number) => void;
}

/** The steps of a wizard, to go back to and forth again. */
export function StepBar({ steps, current, maxReached = current, onSelect }: StepBarProps) {
  return (
    <ol className={styles.bar}>
      {steps.map(({ id, label, desc }) => (
        <li key={id} data-state={id < current ? "done" : id === current ? "active" : "todo"}>
          <button
            type="button"
            aria-current={id === current ? "step" : undefined}
            disabled={!onSelect || id > maxReached || id === current}
            onClick={() => onSelect?.(id)}
          >
            <span className={styles.number}>{id < current ? <Check /> : id}</span>
            <span className={styles.words}>
              <b>{label}</b>
              {desc && <small>{desc}</small>}
            </span>
          </button>
        </li>
      ))}
    </ol>
  );
}
