import { X } from "lucide-react";
import { type ReactNode, useId, useRef } from "react";
import styles from "./Drawer.module.css";
import { IconButton } from "./IconButton.tsx";
import { useDialogFocus } from "./useDialogFocus.ts";
import { useDismiss } from "./useDismiss.ts";

export interface DrawerProps {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  footer?: ReactNode;
  children?: ReactNode;
}

/** Slides in over the nearest container that has a position of its own. */
export function Drawer({ open, ...frame }: DrawerProps) {
  return open ? <DrawerFrame {...frame} /> : null;
}

function DrawerFrame({ onClose, title, footer, children }: Omit<DrawerProps, "open">) {
  const panel = useRef<HTMLElement>(null);
  const titleId = useId();
  useDismiss(true, onClose);
  useDialogFocus(panel, "panel");
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes with Escape */}
      <div className={styles.backdrop} data-backdrop onMouseDown={onClose} />
      <aside
        ref={panel}
        className={styles.panel}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <header className={styles.head}>
          <h2 id={titleId} className={styles.title}>
            {title}
          </h2>
          <IconButton icon={<X />} label="关闭" onClick={onClose} />
        </header>
        <div className={styles.body}>{children}</div>
        {footer && <div className={styles.footer}>{footer}</div>}
      </aside>
    </>
  );
}
