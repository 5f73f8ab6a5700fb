import { X } from "lucide-react";
import { type ReactNode, useId, useRef } from "react";
import { classNames } from "./classNames.ts";
import styles from "./DialogPanel.module.css";
import { IconButton } from "./IconButton.tsx";
import { useDialogFocus } from "./useDialogFocus.ts";
import { useDismiss } from "./useDismiss.ts";

export interface DialogPanelProps {
  /** Every way of closing calls this; the caller then takes the dialog away. */
  onClose: () => void;
  title: ReactNode;
  /** What takes the focus first. */
  focus: "field" | "panel";
  className?: string;
  /** Below the scrolling body. */
  footer?: ReactNode;
  children?: ReactNode;
}

/** The panel of every dialog: it holds the focus, and Escape closes it. */
export function DialogPanel({
  onClose,
  title,
  focus,
  className,
  footer,
  children,
}: DialogPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();
  useDismiss(true, onClose);
  useDialogFocus(panel, focus);
  return (
    <div
      ref={panel}
      className={classNames(styles.panel, className)}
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
      {footer}
    </div>
  );
}
