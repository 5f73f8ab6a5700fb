import type { ReactNode } from "react";
import { classNames } from "./classNames.ts";
import styles from "./PageFrame.module.css";
import { useFirstFocus } from "./useFirstFocus.ts";

/**
 * The page's share of the window: a head that stays and a body that scrolls. Drawers open inside it.
 */
export function PageFrame({
  header,
  view,
  fill = false,
  className,
  children,
}: {
  header?: ReactNode;
  /** Which of the page's views is shown: each begins at its top. */
  view?: string;
  /** Gives the children the whole body, without padding or scrolling of its own. */
  fill?: boolean;
  className?: string;
  children: ReactNode;
}) {
  const body = useFirstFocus(view);
  return (
    <main className={styles.page}>
      {header}
      {fill ? (
        <div ref={body} className={classNames(styles.fill, className)}>
          {children}
        </div>
      ) : (
        <div ref={body} key={view} className={styles.scroll}>
          <div className={classNames(styles.content, className)}>{children}</div>
        </div>
      )}
    </main>
  );
}
