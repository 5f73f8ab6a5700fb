import { Undo2, X } from "lucide-react";
import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { forgetReplaced, takeCharactersBack, useReplacedCards } from "./savedCharacters.ts";

/** The way back to the characters that the last save changed. */
export function ReplacedCards({ projectId }: { projectId: string }) {
  const replaced = useReplacedCards((works) => works[projectId]);
  const [isBusy, setBusy] = useState(false);
  const toast = useToast();
  if (!replaced) return null;

  async function takeBack() {
    setBusy(true);
    try {
      await takeCharactersBack(projectId);
      toast("已换回原来的角色卡", "success");
    } catch (error) {
      toast(messageOf(error), "error");
    }
    setBusy(false);
  }

  return (
    <Notice
      tone="success"
      action={
        <>
          <Button size="sm" icon={<Undo2 />} busy={isBusy} onClick={takeBack}>
            换回来
          </Button>
          <IconButton
            size="sm"
            icon={<X />}
            label="不用了"
            disabled={isBusy}
            onClick={() => forgetReplaced(projectId)}
          />
        </>
      }
    >
      角色库里的{replaced.map(({ before }) => `「${before.name}」`).join("")}更新过，原来的还留着。
    </Notice>
  );
}
