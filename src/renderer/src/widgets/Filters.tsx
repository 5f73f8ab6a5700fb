import type { ReactNode } from "react";
import { moveFocusByArrows } from "./arrowKeys.ts";
import { Chip } from "./Chip.tsx";
import { classNames } from "./classNames.ts";
import styles from "./Filters.module.css";

/** What narrows a list, above it: status, chips, search, count, each on a line of its own. */
export function Filters({ children }: { children: ReactNode }) {
  return <div className={styles.filters}>{children}</div>;
}

/** A line of the filters; `end` stands at its right. */
export function FilterLine({
  end,
  label,
  className,
  children,
}: {
  end?: ReactNode;
  className?: string;
  /** The accessible name, for a line that belongs together. */
  label?: string;
  children: ReactNode;
}) {
  return (
    <section className={classNames(styles.line, className)} aria-label={label}>
      {children}
      {end && <div className={styles.end}>{end}</div>}
    </section>
  );
}

/** How much the list holds, and where it comes from. */
export function FilterCount({ end, children }: { end?: ReactNode; children: ReactNode }) {
  return (
    <p className={styles.count}>
      <span>{children}</span>
      {end && <span className={styles.source}>{end}</span>}
    </p>
  );
}

/** Chips of which one is chosen. */
export function ChipTabs<V extends string>({
  label,
  chips,
  textOf,
  countOf,
  value,
  onChange,
}: {
  label: string;
  chips: readonly V[];
  /** What a chip says, unless it says its own value. */
  textOf?: (chip: V) => string;
  countOf?: (chip: V) => number;
  value: V;
  onChange: (chip: V) => void;
}) {
  return (
    <div
      className={styles.chips}
      role="tablist"
      aria-label={label}
      onKeyDown={(event) => moveFocusByArrows(event, "[role=tab]", "row")?.click()}
    >
      {chips.map((chip) => (
        <Chip
          key={chip}
          role="tab"
          aria-selected={chip === value}
          tabIndex={chip === value ? 0 : -1}
          count={countOf?.(chip)}
          onClick={() => onChange(chip)}
        >
          {textOf ? textOf(chip) : chip}
        </Chip>
      ))}
    </div>
  );
}
