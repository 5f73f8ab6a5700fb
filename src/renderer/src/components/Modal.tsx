import { X } from "lucide-react";
import { type ReactNode, useId, useRef } from "react";
import { createPortal } from "react-dom";
import { classNames } from "../lib/classNames.ts";
import { IconButton } from "./IconButton.tsx";
import styles from "./Modal.module.css";
import { useDialogFocus } from "./useDialogFocus.ts";
import { useDismiss } from "./useDismiss.ts";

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

export function Modal({ open, ...frame }: ModalProps) {
  return open ? createPortal(<ModalFrame {...frame} />, document.body) : null;
}

function ModalFrame({
  onClose,
  title,
  footer,
  width = "normal",
  maskClosable = true,
  children,
}: Omit<ModalProps, "open">) {
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();
  useDismiss(true, onClose);
  useDialogFocus(panel, "field");
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard closes with Escape
    <div
      className={styles.backdrop}
      data-backdrop
      onMouseDown={(event) => {
        if (maskClosable && event.target === event.currentTarget) onClose();
      }}
    >
      <div
        ref={panel}
        className={classNames(styles.panel, styles[width])}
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
        {footer && <footer className={styles.footer}>{footer}</footer>}
      </div>
    </div>
  );
}
