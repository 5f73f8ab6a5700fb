import { TriangleAlert } from "lucide-react";
import { type MouseEvent, type ReactNode, useId, useState } from "react";
import { Button } from "./Button.tsx";
import styles from "./ConfirmDialog.module.css";
import { IconTile } from "./IconTile.tsx";
import { Modal } from "./Modal.tsx";

export interface ConfirmDialogProps {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  desc: ReactNode;
  /** The label of the confirming button. */
  dangerText?: string;
  /** Tells its own failures to the user; a rejection only keeps the dialog open. */
  onConfirm: () => unknown;
  /** A way that loses nothing, as another button. */
  other?: { text: string; onConfirm: () => unknown };
  icon?: ReactNode;
}

export function ConfirmDialog({
  open,
  onClose,
  title,
  desc,
  dangerText = "删除",
  onConfirm,
  other,
  icon = <TriangleAlert />,
}: ConfirmDialogProps) {
  const [busy, setBusy] = useState(false);
  const descId = useId();

  const close = () => {
    if (!busy) onClose();
  };

  const confirm = async ({ detail }: MouseEvent, work: () => unknown) => {
    // The second click of two on the button that asked may fall on this one.
    if (detail > 1) return;
    setBusy(true);
    try {
      await work();
      onClose();
    } catch (error) {
      console.error("[confirm]", error);
    } finally {
      setBusy(false);
    }
  };

  return (
    <Modal
      open={open}
      onClose={close}
      title={title}
      width="narrow"
      describedBy={descId}
      maskClosable={!busy}
      footer={
        <>
          <Button disabled={busy} onClick={close}>
            取消
          </Button>
          {other && (
            <Button disabled={busy} onClick={(click) => confirm(click, other.onConfirm)}>
              {other.text}
            </Button>
          )}
          <Button
            variant="danger"
            busy={busy}
            busyText="处理中…"
            onClick={(click) => confirm(click, onConfirm)}
          >
            {dangerText}
          </Button>
        </>
      }
    >
      <div className={styles.content}>
        <IconTile icon={icon} tone="danger" size={36} />
        <div id={descId} className={styles.desc}>
          {desc}
        </div>
      </div>
    </Modal>
  );
}
