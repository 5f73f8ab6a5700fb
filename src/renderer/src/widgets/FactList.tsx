import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./FactList.module.css";

export type Fact = readonly [label: string, value: ReactNode];

/** What is so and can't be changed here: a label at the left, its value at the right. */
export function FactList({ facts, className }: { facts: readonly Fact[]; className?: string }) {
  return (
    <dl className={classNames(styles.facts, className)}>
      {facts.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
