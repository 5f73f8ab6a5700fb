import { Scissors } from "lucide-react";
import type { ReactNode } from "react";
import { Notice } from "../widgets/Notice.tsx";

/** Stands above a reply that stopped before its end. */
export function CutOffNote({ action }: { action?: ReactNode }) {
  return (
    <Notice tone="warning" icon={<Scissors aria-hidden />} action={action}>
      模型的回复还没写完就中断了，结尾不完整。
    </Notice>
  );
}
