import type { ReactNode, Ref } from "react";
import { classNames } from "../widgets/classNames.ts";
import styles from "./StudioPanes.module.css";

/** What goes into a model run at the left and what comes out at the right; fills a `PageFrame`. */
export function StudioPanes({ even = false, children }: { even?: boolean; children: ReactNode }) {
  return (
    <div className={styles.box}>
      <div className={classNames(styles.panes, even && styles.even)}>{children}</div>
    </div>
  );
}

interface StudioPaneProps {
  title: string;
  /** Beside the title: a badge, a count, a hint. */
  aside?: ReactNode;
  /** Small buttons at the right end of the title's line. */
  actions?: ReactNode;
  foot?: ReactNode;
  bodyRef?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** Head and foot stay, the body scrolls. */
export function StudioPane({ title, aside, actions, foot, bodyRef, children }: StudioPaneProps) {
  return (
    <section className={styles.pane} aria-label={title}>
      <header className={styles.head}>
        <h2>{title}</h2>
        {aside}
        {actions && <div className={styles.actions}>{actions}</div>}
      </header>
      <div ref={bodyRef} className={styles.body}>
        {children}
      </div>
      {foot && <footer className={styles.foot}>{foot}</footer>}
    </section>
  );
}
