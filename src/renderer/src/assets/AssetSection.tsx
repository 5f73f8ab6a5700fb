import type { ReactNode } from "react";
import { Badge } from "../widgets/Badge.tsx";
import { Section } from "../widgets/Section.tsx";
import styles from "./AssetSection.module.css";

export function AssetSection({
  icon,
  title,
  count,
  hint,
  children,
}: {
  icon: ReactNode;
  title: string;
  count: number;
  hint?: string;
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
      {children}
    </Section>
  );
}
