import { WayBackLine } from "../../../editor/KeptTextLine.tsx";
import { useToast } from "../../../stores/ui/ui.ts";
import { useOneChange } from "../frame/useOneChange.ts";
import { forgetReplaced, takeCharactersBack, useReplacedCards } from "./savedCharacters.ts";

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
    <WayBackLine onTakeBack={() => change(takeBack)} onDismiss={() => forgetReplaced(projectId)}>
      角色库里的{replaced.map(({ before }) => `「${before.name}」`).join("")}更新过，原来的还留着。
    </WayBackLine>
  );
}
