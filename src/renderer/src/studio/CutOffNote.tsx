import { Scissors } from "lucide-react";
import { Notice } from "../widgets/Notice.tsx";

/** Stands above a reply that ended at the token limit. */
export function CutOffNote() {
  return (
    <Notice tone="warning" icon={<Scissors aria-hidden />}>
      模型的回复达到了单次输出上限，结尾不完整。
    </Notice>
  );
}
