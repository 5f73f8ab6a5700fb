import type { ReactNode } from "react";
import { classNames } from "../lib/classNames.ts";
import type { Tone } from "../lib/labels.ts";
import styles from "./IconTile.module.css";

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
