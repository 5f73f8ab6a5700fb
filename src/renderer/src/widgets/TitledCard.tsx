import type { ReactNode } from "react";
import { Card } from "./Card.tsx";
import { classNames } from "./classNames.ts";
import styles from "./TitledCard.module.css";

export interface TitledCardProps {
  icon?: ReactNode;
  title: ReactNode;
  /** Beside the title: badges. */
  aside?: ReactNode;
  desc?: ReactNode;
  /** At the right end of the title's line. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** A card with a small head, for a group of settings, facts or links. */
export function TitledCard({
  icon,
  title,
  aside,
  desc,
  action,
  className,
  children,
}: TitledCardProps) {
  return (
    <Card className={classNames(styles.card, className)}>
      <header>
        <div className={styles.head}>
          <h3>
            {icon}
            {title}
          </h3>
          {aside}
          {action && <div className={styles.action}>{action}</div>}
        </div>
        {desc && <p className={styles.desc}>{desc}</p>}
      </header>
      {children}
    </Card>
  );
}
