import type { ReactNode } from "react";
import { Badge } from "../widgets/Badge.tsx";
import { Section } from "../widgets/Section.tsx";
import styles from "./AssetSection.module.css";

/** The cards of one kind of asset. */
export function AssetSection({
  icon,
  title,
  count,
  hint,
  empty,
  children,
}: {
  icon: ReactNode;
  title: string;
  count: number;
  hint?: string;
  /** Stands in the place of cards. */
  empty?: string;
  children: ReactNode;
}) {
  return (
    <Section
      className={styles.section}
      title={
        <>
          {icon}
          {title}
        </>
      }
      aside={
        <>
          <Badge>{count}</Badge>
          {hint && <span className={styles.hint}>{hint}</span>}
        </>
      }
    >
      {empty && count === 0 ? (
        <p className={styles.empty}>{empty}</p>
      ) : (
        <div className={styles.cards}>{children}</div>
      )}
    </Section>
  );
}
