import type { ReactNode } from "react";
import { Button } from "../../../widgets/Button.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { useFocusReturn } from "../../../widgets/useFocusReturn.ts";

const showWhole = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: "nearest" });

/** Asks, where the creator works, before what stands there is written over. */
export function OverwriteNotice({
  confirmLabel,
  disabled,
  onConfirm,
  onCancel,
  children,
}: {
  confirmLabel: string;
  /** It is being written over already. */
  disabled?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  children: ReactNode;
}) {
  useFocusReturn();
  return (
    <Notice
      ref={showWhole}
      tone="warning"
      isUrgent
      action={
        <>
          <Button size="sm" variant="danger" disabled={disabled} onClick={onConfirm}>
            {confirmLabel}
          </Button>
          <Button size="sm" onClick={onCancel}>
            取消
          </Button>
        </>
      }
    >
      {children}
    </Notice>
  );
}
