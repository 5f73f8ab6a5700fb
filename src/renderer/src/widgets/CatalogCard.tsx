import { ArrowRight } from "lucide-react";
import type { ReactNode } from "react";
import { appearAfter } from "./appearAfter.ts";
import { FactRow } from "./BadgeRow.tsx";
import { Card } from "./Card.tsx";
import styles from "./CatalogCard.module.css";
import { classNames } from "./classNames.ts";

export interface CatalogCardProps {
  glyph: ReactNode;
  name: string;
  /** Beside the name: badges that tell of rank. */
  badges?: ReactNode;
  byline: ReactNode;
  /** At the end of the head: a badge that tells of the kind. */
  kind?: ReactNode;
  desc: string;
  /** Lines or badges below the description. */
  children?: ReactNode;
  /** Counts at the left of the card's last line, each a `span`. */
  facts?: ReactNode;
  /** At the right of that line; "详情 →" unless given. */
  action?: ReactNode;
  /** Gold. */
  featured?: boolean;
  /** The place in the list, from 0: the cards come in one after the other. */
  rank: number;
  onOpen: () => void;
  openLabel: string;
}

/** One entry of a list to choose from; a press anywhere opens it. */
export function CatalogCard({
  glyph,
  name,
  badges,
  byline,
  kind,
  desc,
  children,
  facts,
  action,
  featured = false,
  rank,
  onOpen,
  openLabel,
}: CatalogCardProps) {
  return (
    <Card
      className={classNames(styles.item, featured && styles.featured)}
      style={appearAfter(rank, 40)}
      onPress={onOpen}
      pressLabel={openLabel}
    >
      <div className={styles.head}>
        {glyph}
        <div className={styles.names}>
          <div className={styles.name}>
            <b>{name}</b>
            {badges}
          </div>
          <p>{byline}</p>
        </div>
        {kind}
      </div>
      <p className={styles.desc}>{desc}</p>
      {children}
      <div className={styles.foot}>
        {facts && <FactRow>{facts}</FactRow>}
        <span className={styles.action}>
          {action ?? (
            <>
              详情 <ArrowRight aria-hidden />
            </>
          )}
        </span>
      </div>
    </Card>
  );
}
