import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { Card } from "./Card.tsx";
import { IconTile } from "./IconTile.tsx";
import styles from "./Totals.module.css";
import type { Tone } from "./tone.ts";

export interface Total {
  label: string;
  value: ReactNode;
  /** What is counted, or where. */
  of: string;
  icon: LucideIcon;
  tone: Tone;
}

/** The page's numbers at a glance. */
export function Totals({ label, totals }: { label: string; totals: readonly Total[] }) {
  return (
    <section className={styles.totals} aria-label={label}>
      {totals.map(({ label, value, of, icon: Icon, tone }) => (
        <Card key={label} className={styles.total}>
          <IconTile icon={<Icon />} tone={tone} size={38} />
          <div>
            <p>{label}</p>
            <b>{value}</b>
            <small>{of}</small>
          </div>
        </Card>
      ))}
    </section>
  );
}
