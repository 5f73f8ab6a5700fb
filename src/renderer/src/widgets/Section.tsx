import { type ReactNode, useId } from "react";
import { classNames } from "./classNames.ts";
import styles from "./Section.module.css";

export interface SectionProps {
  title: ReactNode;
  /** The accessible name, where the title alone says too little. */
  label?: string;
  /** Beside the title: badges. */
  aside?: ReactNode;
  /** One line on what the section is for. */
  desc?: ReactNode;
  /** At the right; one action if possible. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** A part of a page under its own title. */
export function Section({ title, label, aside, desc, action, className, children }: SectionProps) {
  const titleId = useId();
  return (
    <section
      className={classNames(styles.section, className)}
      {...(label ? { "aria-label": label } : { "aria-labelledby": titleId })}
    >
      <header className={styles.head}>
        <div className={styles.names}>
          <div className={styles.line}>
            <h2 id={titleId}>{title}</h2>
            {aside}
          </div>
          {desc && <p>{desc}</p>}
        </div>
        {action && <div className={styles.actions}>{action}</div>}
      </header>
      {children}
    </section>
  );
}
