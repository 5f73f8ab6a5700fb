import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Tile.module.css";

export interface TileProps extends Omit<ComponentProps<"button">, "children"> {
  label: ReactNode;
  desc?: ReactNode;
  icon?: ReactNode;
  /** At the right end: an arrow, a marker, a badge. */
  trailing?: ReactNode;
  /** Set on tiles of which one is chosen. */
  pressed?: boolean;
}

/** A button with a line that explains it: actions, options, ways in. */
export function Tile({ label, desc, icon, trailing, pressed, className, ...rest }: TileProps) {
  return (
    <button
      type="button"
      {...rest}
      className={classNames(styles.tile, className)}
      aria-pressed={pressed}
    >
      {icon}
      <span className={styles.text}>
        <span className={styles.label}>{label}</span>
        {desc && <span className={styles.desc}>{desc}</span>}
      </span>
      {trailing}
    </button>
  );
}
