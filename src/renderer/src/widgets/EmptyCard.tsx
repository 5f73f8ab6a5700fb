import type { ReactNode } from "react";
import { Card } from "./Card.tsx";
import styles from "./EmptyCard.module.css";

export interface EmptyCardProps {
  icon?: ReactNode;
  /** A small line over the title. */
  eyebrow?: ReactNode;
  title: ReactNode;
  desc?: ReactNode;
  /** Buttons; on a card that is one button itself, the words that lead on. */
  action?: ReactNode;
  /** Makes the whole card one button with this name. */
  pressLabel?: string;
  onPress?: () => void;
}

/** Stands where a list has nothing to show yet. */
export function EmptyCard({
  icon,
  eyebrow,
  title,
  desc,
  action,
  pressLabel,
  onPress,
}: EmptyCardProps) {
  return (
    <Card className={styles.card} onPress={onPress} pressLabel={pressLabel}>
      {icon}
      {eyebrow && <p className={styles.eyebrow}>{eyebrow}</p>}
      <p className={styles.title}>{title}</p>
      {desc && <p className={styles.desc}>{desc}</p>}
      {action && <div className={styles.action}>{action}</div>}
    </Card>
  );
}
