import { useToast } from "../../../stores/ui/ui.ts";
import { useOneChange } from "../../../stores/ui/useOneChange.ts";
import { WayBackLine } from "../../../widgets/WayBackLine.tsx";
import { dropCharacters, takeCharactersBack, useOfferedCards } from "./savedCharacters.ts";

/** The way back to the characters that a save changed. */
export function ReplacedCards({ projectId }: { projectId: string }) {
  const replaced = useOfferedCards(projectId);
  const change = useOneChange();
  const toast = useToast();
  if (replaced.length === 0) return null;

  async function takeBack() {
    await takeCharactersBack(projectId);
    toast("已换回原来的角色卡", "success");
  }

  return (
    <WayBackLine onTakeBack={() => change(takeBack)} onDismiss={() => dropCharacters(projectId)}>
      角色库里的{replaced.map(({ before }) => `「${before.name}」`).join("")}更新过，原来的还留着。
    </WayBackLine>
  );
}
