import { forgetKept } from "../../../stores/projects/keptByWork.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { useOneChange } from "../../../stores/ui/useOneChange.ts";
import { WayBackLine } from "../../../widgets/WayBackLine.tsx";
import { takeCharactersBack, useReplacedCards } from "./savedCharacters.ts";

/** The way back to the characters that the last save changed. */
export function ReplacedCards({ projectId }: { projectId: string }) {
  const replaced = useReplacedCards((works) => works[projectId]) ?? [];
  const change = useOneChange();
  const toast = useToast();
  if (replaced.length === 0) return null;

  async function takeBack() {
    await takeCharactersBack(projectId);
    toast("已换回原来的角色卡", "success");
  }

  return (
    <WayBackLine
      onTakeBack={() => change(takeBack)}
      onDismiss={() => forgetKept(useReplacedCards, projectId)}
    >
      角色库里的{replaced.map(({ before }) => `「${before.name}」`).join("")}更新过，原来的还留着。
    </WayBackLine>
  );
}
