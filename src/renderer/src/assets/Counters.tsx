import type { Tone } from "../widgets/tone.ts";
import styles from "./Counters.module.css";

export interface Counter {
  label: string;
  count: number;
  tone?: Tone;
}

/** What there is of each kind, each number over its label. */
export function Counters({ counters }: { counters: readonly Counter[] }) {
  return (
    <ul className={styles.counters}>
      {counters.map(({ label, count, tone }) => (
        <li key={label} data-tone={tone}>
          <b>{count}</b>
          <span>{label}</span>
        </li>
      ))}
    </ul>
  );
}
