import { Undo2, X } from "lucide-react";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { forgetRemoved, useRemovedKeyframes } from "../removedKeyframes.ts";
import { restoreKeyframe } from "../sceneActions.ts";
import { useDirector } from "../useDirector.ts";

/** The way back to the keyframe that was deleted last. */
export function RemovedKeyframeLine() {
  const projectId = useDirector((state) => state.projectId) ?? "";
  const removed = useRemovedKeyframes((works) => works[projectId]?.at(-1));
  if (!removed) return null;
  return (
    <Notice
      action={
        <>
          <Button size="sm" icon={<Undo2 />} onClick={restoreKeyframe}>
            撤销
          </Button>
          <IconButton
            size="sm"
            icon={<X />}
            label="不用了"
            onClick={() => forgetRemoved(projectId)}
          />
        </>
      }
    >
      已删除「{removed.keyframe.label}」
    </Notice>
  );
}
