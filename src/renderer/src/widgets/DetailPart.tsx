import type { ReactNode } from "react";
import styles from "./DetailPart.module.css";

/** A part of a drawer or a dialog under a small title. */
export function DetailPart({
  icon,
  title,
  action,
  children,
}: {
  icon?: ReactNode;
  title: ReactNode;
  action?: ReactNode;
  children: ReactNode;
}) {
  return (
    <section className={styles.part}>
      <h3>
        {icon}
        {title}
        {action}
      </h3>
      {children}
    </section>
  );
}

/** Holds what is quoted: somebody else's text, a configuration. */
export function Well({ children }: { children: ReactNode }) {
  return <div className={styles.well}>{children}</div>;
}

export function JsonBlock({ label, text }: { label: string; text: string }) {
  return (
    <section className={styles.json} aria-label={label}>
      <pre>{text}</pre>
    </section>
  );
}
