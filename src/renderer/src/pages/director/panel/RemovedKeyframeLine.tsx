import { WayBackLine } from "../../../widgets/WayBackLine.tsx";
import { dropRemoved, useRemovedKeyframes } from "../removedKeyframes.ts";
import { restoreKeyframe } from "../sceneActions.ts";
import { useDirector } from "../useDirector.ts";

/** The way back to the keyframe that was deleted last. */
export function RemovedKeyframeLine() {
  const projectId = useDirector((state) => state.projectId) ?? "";
  const removed = useRemovedKeyframes((works) => works[projectId]?.at(-1));
  if (!removed) return null;
  return (
    <WayBackLine
      action="撤销"
      onTakeBack={() => restoreKeyframe(removed)}
      onDismiss={() => dropRemoved(projectId, removed)}
    >
      已删除「{removed.keyframe.label}」
    </WayBackLine>
  );
}
