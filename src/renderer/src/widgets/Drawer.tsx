import type { ReactNode } from "react";
import { DialogPanel } from "./DialogPanel.tsx";
import styles from "./Drawer.module.css";

export interface DrawerProps {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  footer?: ReactNode;
  children?: ReactNode;
}

/** Slides in over the nearest container that has a position of its own. */
export function Drawer({ open, onClose, title, footer, children }: DrawerProps) {
  if (!open) return null;
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes with Escape */}
      <div className={styles.backdrop} data-backdrop onMouseDown={onClose} />
      <DialogPanel
        className={styles.panel}
        title={title}
        focus="panel"
        onClose={onClose}
        footer={footer && <div className={styles.footer}>{footer}</div>}
      >
        {children}
      </DialogPanel>
    </>
  );
}
