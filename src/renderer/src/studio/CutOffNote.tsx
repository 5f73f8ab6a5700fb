import { Scissors } from "lucide-react";
import { Notice } from "../widgets/Notice.tsx";

/** Stands above a reply that stopped before its end. */
export function CutOffNote() {
  return (
    <Notice tone="warning" icon={<Scissors aria-hidden />}>
      模型的回复还没写完就中断了，结尾不完整。
    </Notice>
  );
}
