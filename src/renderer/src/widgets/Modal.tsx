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
  footer?: ReactNode;
  width?: "narrow" | "normal" | "wide";
  /** Whether a press on the backdrop closes. */
  maskClosable?: boolean;
  children?: ReactNode;
}

export function Modal({
  open,
  onClose,
  title,
  footer,
  width = "normal",
  maskClosable = true,
  children,
}: ModalProps) {
  if (!open) return null;
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes with Escape
    <div
      className={styles.backdrop}
      data-backdrop
      onMouseDown={(event) => {
        if (maskClosable && event.target === event.currentTarget) onClose();
      }}
    >
      <DialogPanel
        className={classNames(styles.panel, styles[width])}
        title={title}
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
