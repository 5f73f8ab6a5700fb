import type { KeptText } from "../../../shared/types/project.ts";
import { WayBackLine, type WayBackLineProps } from "../widgets/WayBackLine.tsx";

const KEPT_TEXT: Record<KeptText["reason"], { notice: string; action: string }> = {
  replaced: { notice: "这一章换过正文，换下的那一份还留着。", action: "换回来" },
  shortened: { notice: "这一章删去了大半，之前的正文还留着。", action: "换回来" },
  waiting: { notice: "新写的一稿没有盖掉原来的正文，先留在这里。", action: "换成新稿" },
};

/** Offers a text that can take the place of the one shown. */
export function KeptTextLine({
  kept,
  ...line
}: Omit<WayBackLineProps, "action" | "children"> & { kept: KeptText }) {
  const { notice, action } = KEPT_TEXT[kept.reason];
  return (
    <WayBackLine {...line} action={action}>
      {notice}
    </WayBackLine>
  );
}
