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
  /** The accessible name where the title alone isn't enough. */
  label?: string;
  /** The id of what is read out with the name. */
  describedBy?: string;
  /** The accessible name of the button that closes. */
  closeLabel?: string;
  /** A second, fainter line. */
  subtitle?: ReactNode;
  /** In front of the title: a button that leads back. */
  lead?: ReactNode;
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
  label,
  describedBy,
  closeLabel = "关闭",
  subtitle,
  lead,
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
      aria-label={label}
      aria-labelledby={label ? undefined : titleId}
      aria-describedby={describedBy}
      tabIndex={-1}
    >
      <header className={styles.head}>
        {lead}
        <div className={styles.names}>
          <h2 id={titleId} className={styles.title}>
            {title}
          </h2>
          {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
        </div>
        <IconButton icon={<X />} label={closeLabel} onClick={onClose} />
      </header>
      <div className={styles.body}>{children}</div>
      {footer}
    </div>
  );
}
