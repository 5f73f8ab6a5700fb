import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { classNames } from "./classNames.ts";
import { DialogPanel, type DialogPanelProps } from "./DialogPanel.tsx";
import styles from "./Drawer.module.css";

export interface DrawerProps
  extends Pick<
    DialogPanelProps,
    "onClose" | "title" | "label" | "closeLabel" | "subtitle" | "lead" | "children"
  > {
  open: boolean;
  /** "page": over the nearest container that has a position of its own. "window": over all of it. */
  over?: "page" | "window";
  /** Buttons, the primary one last; a paragraph before them is their hint. */
  footer?: ReactNode;
}

const RIGHT_BUTTON = 2;

/** Slides in from the right edge. */
export function Drawer({ open, onClose, over = "page", footer, children, ...head }: DrawerProps) {
  if (!open) return null;
  const drawer = (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes with Escape */}
      <div
        className={classNames(styles.backdrop, styles[over])}
        data-backdrop
        onMouseDown={({ button, detail }) => {
          // The second press of a double click on the row that opened it closes nothing.
          if (button !== RIGHT_BUTTON && detail < 2) onClose();
        }}
        onContextMenu={(event) => {
          // Closed any earlier, the drawer would leave the menu to what lies below.
          event.preventDefault();
          onClose();
        }}
      />
      <DialogPanel
        {...head}
        className={classNames(styles.panel, styles[over])}
        focus="panel"
        onClose={onClose}
        footer={footer && <footer className={styles.footer}>{footer}</footer>}
      >
        {children}
      </DialogPanel>
    </>
  );
  return over === "window" ? createPortal(drawer, document.body) : drawer;
}
