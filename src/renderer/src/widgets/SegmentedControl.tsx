import type { ReactNode } from "react";
import { moveFocusByArrows } from "./arrowKeys.ts";
import { classNames } from "./classNames.ts";
import { useFieldGroupProps } from "./Field.tsx";
import styles from "./SegmentedControl.module.css";

export interface Segment<V extends string | number> {
  value: V;
  label: ReactNode;
  disabled?: boolean;
}

export interface SegmentedControlProps<V extends string | number> {
  segments: readonly Segment<V>[];
  value: V;
  onChange: (value: V) => void;
  /** The accessible name; inside a Field the field's label is it. */
  label?: string;
  className?: string;
}

/** One of a few short choices. */
export function SegmentedControl<V extends string | number>({
  segments,
  value,
  onChange,
  label,
  className,
}: SegmentedControlProps<V>) {
  const isChosen = (segment: Segment<V>) => segment.value === value;
  const firstFree = segments.some(isChosen) ? undefined : segments[0];
  return (
    <div
      {...useFieldGroupProps()}
      className={classNames(styles.group, className)}
      role="radiogroup"
      aria-label={label}
      onKeyDown={(event) => moveFocusByArrows(event, "[role=radio]:enabled", "row")?.click()}
    >
      {segments.map((segment) => (
        // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold its own label
        <button
          key={segment.value}
          type="button"
          role="radio"
          className={styles.segment}
          aria-checked={isChosen(segment)}
          tabIndex={isChosen(segment) || segment === firstFree ? 0 : -1}
          disabled={segment.disabled}
          onClick={() => onChange(segment.value)}
        >
          {segment.label}
        </button>
      ))}
    </div>
  );
}
