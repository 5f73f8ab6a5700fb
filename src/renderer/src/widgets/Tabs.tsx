import type { ReactNode } from "react";
import { moveFocusByArrows } from "./arrowKeys.ts";
import { classNames } from "./classNames.ts";
import styles from "./Tabs.module.css";

export interface TabItem<V extends string> {
  id: V;
  label: ReactNode;
  /** A second, fainter line. */
  hint?: string;
  icon?: ReactNode;
  disabled?: boolean;
}

export interface TabsProps<V extends string> {
  tabs: readonly TabItem<V>[];
  value: V;
  onChange: (id: V) => void;
  /** The accessible name of the row of tabs. */
  label: string;
  /** "page": a line of its own below the page's head. "dialog": stays while the form below scrolls. */
  place?: "page" | "dialog";
  className?: string;
}

/** The views of a page or a panel; the gold line marks the one shown. */
export function Tabs<V extends string>({
  tabs,
  value,
  onChange,
  label,
  place,
  className,
}: TabsProps<V>) {
  return (
    <div
      className={classNames(styles.tabs, place && styles[place], className)}
      role="tablist"
      aria-label={label}
      onKeyDown={(event) => moveFocusByArrows(event, "[role=tab]:enabled", "row")?.click()}
    >
      {tabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          role="tab"
          className={styles.tab}
          aria-selected={tab.id === value}
          tabIndex={tab.id === value ? 0 : -1}
          disabled={tab.disabled}
          onClick={() => onChange(tab.id)}
        >
          {tab.icon}
          {tab.hint ? (
            <span>
              {tab.label}
              <small>{tab.hint}</small>
            </span>
          ) : (
            tab.label
          )}
        </button>
      ))}
    </div>
  );
}
