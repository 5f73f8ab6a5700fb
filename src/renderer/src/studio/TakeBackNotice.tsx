import { Undo2, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { messageOf } from "../../../shared/messageOf.ts";
import { useToast } from "../stores/ui/ui.ts";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { Notice } from "../widgets/Notice.tsx";
import styles from "./TakeBackNotice.module.css";

interface TakeBackNoticeProps {
  onTakeBack: () => Promise<void>;
  /** Told once it is back. */
  done: string;
  onForget: () => void;
  children: ReactNode;
}

/** The way back, right where something written was replaced from. */
export function TakeBackNotice({ onTakeBack, done, onForget, children }: TakeBackNoticeProps) {
  const [isBusy, setBusy] = useState(false);
  const toast = useToast();

  async function takeBack() {
    setBusy(true);
    try {
      await onTakeBack();
      toast(done, "success");
      onForget();
    } catch (error) {
      toast(messageOf(error), "error");
    }
    setBusy(false);
  }

  return (
    <Notice
      tone="success"
      action={
        <div className={styles.actions}>
          <Button size="sm" icon={<Undo2 />} busy={isBusy} onClick={takeBack}>
            换回来
          </Button>
          <IconButton size="sm" icon={<X />} label="不用了" disabled={isBusy} onClick={onForget} />
        </div>
      }
    >
      {children}
    </Notice>
  );
}
