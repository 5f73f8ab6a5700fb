import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Tile.module.css";
import { type Missing, useMissing } from "./useMissing.tsx";

export interface TileProps extends Omit<ComponentProps<"button">, "children"> {
  label: ReactNode;
  desc?: ReactNode;
  icon?: ReactNode;
  /** At the right end: an arrow, a marker, a badge. */
  trailing?: ReactNode;
  /** Set on tiles of which one is chosen. */
  pressed?: boolean;
  /** What has to be done first: greys the tile, which then says so. */
  missing?: Missing;
}

/** A button with a line that explains it: actions, options, ways in. */
export function Tile({
  label,
  desc,
  icon,
  trailing,
  pressed,
  missing,
  className,
  ...rest
}: TileProps) {
  const { props, hint } = useMissing(missing);
  return (
    <>
      <button
        type="button"
        {...rest}
        {...props}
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
      {hint}
    </>
  );
}
