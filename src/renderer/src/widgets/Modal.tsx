import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { classNames } from "./classNames.ts";
import { DialogPanel } from "./DialogPanel.tsx";
import styles from "./Modal.module.css";

export interface ModalProps {
  open: boolean;
  /** Every way of closing calls this; the caller then clears `open`. */
  onClose: () => void;
  title: ReactNode;
  /** A second, fainter line. */
  subtitle?: ReactNode;
  /** In front of the title: a button that leads back. */
  lead?: ReactNode;
  /** The id of what is read out with the title. */
  describedBy?: string;
  /** Buttons, the primary one last; a paragraph before them is their hint. */
  footer?: ReactNode;
  width?: "narrow" | "normal" | "wide";
  /** Keeps its full height: nothing moves when its contents change. */
  tall?: boolean;
  /** Whether a press on the backdrop closes. */
  maskClosable?: boolean;
  children?: ReactNode;
}

export function Modal({
  open,
  onClose,
  title,
  subtitle,
  lead,
  describedBy,
  footer,
  width = "normal",
  tall = false,
  maskClosable = true,
  children,
}: ModalProps) {
  if (!open) return null;
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes with Escape
    <div
      className={styles.backdrop}
      data-backdrop
      onMouseDown={({ target, currentTarget, detail }) => {
        // The second press of a double click on the button that opened it closes nothing.
        if (maskClosable && target === currentTarget && detail < 2) onClose();
      }}
    >
      <DialogPanel
        className={classNames(styles.panel, styles[width], tall && styles.tall)}
        title={title}
        subtitle={subtitle}
        lead={lead}
        describedBy={describedBy}
        focus="field"
        onClose={onClose}
        footer={footer && <footer className={styles.footer}>{footer}</footer>}
      >
        {children}
      </DialogPanel>
    </div>,
    document.body,
  );
}
