import { Undo2, X } from "lucide-react";
import type { ReactNode } from "react";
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

interface WayBackProps {
  onTakeBack: () => void;
  onDismiss: () => void;
  className?: string;
}

/** Offers a text that can take the place of the one shown. */
export function KeptTextLine({ kept, ...line }: WayBackProps & { kept: KeptText }) {
  const { notice, action } = KEPT_TEXT[kept.reason];
  return (
    <WayBackLine {...line} action={action}>
      {notice}
    </WayBackLine>
  );
}

/** Offers what another one took the place of. */
export function WayBackLine({
  action = "换回来",
  onTakeBack,
  onDismiss,
  className,
  children,
}: WayBackProps & { action?: string; children: ReactNode }) {
  return (
    <div className={classNames(styles.line, className)} role="status">
      <p>{children}</p>
      <Button size="sm" icon={<Undo2 />} onClick={onTakeBack}>
        {action}
      </Button>
      <IconButton size="sm" icon={<X />} label="不用了" onClick={onDismiss} />
    </div>
  );
}
