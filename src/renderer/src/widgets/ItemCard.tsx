import type { ReactNode } from "react";
import { Card } from "./Card.tsx";
import { classNames } from "./classNames.ts";
import styles from "./ItemCard.module.css";

export interface ItemCardProps {
  /** At the left: an icon tile, a letter, an avatar. */
  glyph?: ReactNode;
  title: ReactNode;
  badges?: ReactNode;
  actions?: ReactNode;
  /** Gold, for the one that is the default. */
  marked?: boolean;
  /** Switched off: it steps back, its badges and controls stay as they are. */
  off?: boolean;
  className?: string;
  /** Lines about the item, each an `ItemLine`. */
  children?: ReactNode;
  /** Below all the rest, as wide as the card. */
  foot?: ReactNode;
}

/** One record of a list that is managed here. */
export function ItemCard({
  glyph,
  title,
  badges,
  actions,
  marked = false,
  off = false,
  className,
  children,
  foot,
}: ItemCardProps) {
  return (
    <Card
      className={classNames(styles.item, marked && styles.marked, off && styles.off, className)}
    >
      {glyph && <span className={styles.glyph}>{glyph}</span>}
      <div className={styles.text}>
        <div className={styles.head}>
          <h3>{title}</h3>
          {badges}
        </div>
        {children}
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
      {foot && <div className={styles.foot}>{foot}</div>}
    </Card>
  );
}

/** A line that ends in "…" when it is too long; `title` then holds all of it. */
export function ItemLine({
  lead,
  title,
  mono = false,
  children,
}: {
  /** In front, never cut. */
  lead?: ReactNode;
  title?: string;
  mono?: boolean;
  children?: ReactNode;
}) {
  return (
    <p className={styles.line} title={title}>
      {lead && <span className={styles.lead}>{lead}</span>}
      {children && <span className={classNames(styles.cut, mono && styles.mono)}>{children}</span>}
    </p>
  );
}
