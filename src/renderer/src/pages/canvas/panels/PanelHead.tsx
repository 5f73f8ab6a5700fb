import { X } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "../../../widgets/IconButton.tsx";
import styles from "./PanelHead.module.css";

/** The first line of a panel on or beside the stage. */
export function PanelHead({
  icon,
  title,
  note,
  closeLabel,
  closeTitle = closeLabel,
  onClose,
}: {
  icon: ReactNode;
  title: string;
  /** A smaller line under the title; one that is too long shows whole on hover. */
  note?: string;
  closeLabel: string;
  /** The tooltip, where it says something else. */
  closeTitle?: string;
  onClose: () => void;
}) {
  return (
    <header className={styles.head}>
      {icon}
      <div>
        <h2>{title}</h2>
        {note && <p title={note}>{note}</p>}
      </div>
      <IconButton icon={<X />} label={closeLabel} title={closeTitle} onClick={onClose} />
    </header>
  );
}
