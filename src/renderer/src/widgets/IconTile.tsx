import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./IconTile.module.css";
import type { Tone } from "./tone.ts";

/** An icon on a small square in its tone. */
export function IconTile({
  icon,
  tone = "neutral",
  size = 34,
  className,
}: {
  icon: ReactNode;
  tone?: Tone;
  size?: number;
  className?: string;
}) {
  return (
    <span
      className={classNames(styles.tile, className)}
      data-tone={tone}
      style={{ width: size, height: size }}
      aria-hidden
    >
      {icon}
    </span>
  );
}
