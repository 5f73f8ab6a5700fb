import { useState } from "react";
import type { DoubaoVideoTask } from "../../../shared/types/doubao.ts";
import { removeVideoTask, videoPlace } from "../stores/doubao/videoTasks.ts";
import { ConfirmDialog } from "../widgets/ConfirmDialog.tsx";
import type { ToastKind } from "../widgets/ToastList.tsx";

/** Deletes a video's task; one that knows where the video is only when the creator agrees. */
export function useVideoRemoval(task: DoubaoVideoTask, kind?: ToastKind) {
  const [isAsking, setAsking] = useState(false);
  const remove = () => removeVideoTask(task.id, kind);
  return {
    remove: () => (videoPlace(task) ? setAsking(true) : void remove()),
    question: (
      <ConfirmDialog
        open={isAsking}
        onClose={() => setAsking(false)}
        title="删除任务"
        desc="这条任务记着视频的地址，删除后就不能再从这里打开它。"
        onConfirm={remove}
      />
    ),
  };
}
