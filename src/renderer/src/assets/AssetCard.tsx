import type { ReactNode } from "react";
import { Badge } from "../widgets/Badge.tsx";
import { Card } from "../widgets/Card.tsx";
import styles from "./AssetCard.module.css";

/** One asset; its prompt comes last. */
export function AssetCard({
  glyph,
  name,
  badge,
  children,
}: {
  glyph?: ReactNode;
  name: string;
  /** At the right end of the name's line. */
  badge: ReactNode;
  children: ReactNode;
}) {
  return (
    <Card className={styles.card}>
      <header className={styles.head}>
        {glyph}
        <h3 title={name}>{name}</h3>
        {badge}
      </header>
      {children}
    </Card>
  );
}

/** One faint line on where the asset stands. */
export function AssetFact({ children }: { children: ReactNode }) {
  return <p className={styles.fact}>{children}</p>;
}

/** What the creator wrote of it, cut after some lines; all of it shows on hover. */
export function AssetText({ text, lines, empty }: { text: string; lines: number; empty: string }) {
  if (!text) return <p className={styles.empty}>{empty}</p>;
  return (
    <p className={styles.text} style={{ WebkitLineClamp: lines }} title={text}>
      {text}
    </p>
  );
}

export function AssetChips({
  chips,
}: {
  chips: readonly { id: string; label: string; hint?: string }[];
}) {
  if (chips.length === 0) return null;
  return (
    <div className={styles.chips}>
      {chips.map(({ id, label, hint }) => (
        <Badge key={id} soft tone="primary" title={hint}>
          {label}
        </Badge>
      ))}
    </div>
  );
}
