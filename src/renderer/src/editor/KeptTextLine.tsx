import { Undo2, X } from "lucide-react";
import type { KeptText } from "../../../shared/types/project.ts";
import { Button } from "../widgets/Button.tsx";
import { classNames } from "../widgets/classNames.ts";
import { IconButton } from "../widgets/IconButton.tsx";
import styles from "./KeptTextLine.module.css";

const KEPT_TEXT: Record<KeptText["reason"], { notice: string; action: string }> = {
  replaced: { notice: "这一章换过正文，换下的那一份还留着。", action: "换回来" },
  shortened: { notice: "这一章删去了大半，之前的正文还留着。", action: "换回来" },
  waiting: { notice: "新写好的一稿没有盖掉你写的正文，先留在这里。", action: "换成新稿" },
};

/** Offers a text that can take the place of the one shown. */
export function KeptTextLine({
  kept,
  onTakeBack,
  onDismiss,
  className,
}: {
  kept: KeptText;
  onTakeBack: () => void;
  onDismiss: () => void;
  className?: string;
}) {
  const { notice, action } = KEPT_TEXT[kept.reason];
  return (
    <div className={classNames(styles.line, className)} role="status">
      <p>{notice}</p>
      <Button size="sm" icon={<Undo2 />} onClick={onTakeBack}>
        {action}
      </Button>
      <IconButton size="sm" icon={<X />} label="不用了" onClick={onDismiss} />
    </div>
  );
}
