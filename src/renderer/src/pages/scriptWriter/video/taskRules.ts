import type {
  DoubaoTaskPatch,
  DoubaoTaskStatus,
  DoubaoVideoTask,
} from "../../../../../shared/types/doubao.ts";
import { readVideoPlace } from "../../../stores/doubao/videoTasks.ts";

/** Where a task may go from each status. */
const TASK_FLOW: Readonly<Record<DoubaoTaskStatus, readonly DoubaoTaskStatus[]>> = {
  pending: ["running", "done", "error"],
  running: ["done", "error"],
  done: [],
  // A video that the bridge gave up on may turn up on the Doubao page.
  error: ["pending", "running", "done"],
};

export function canTaskTransition(from: DoubaoTaskStatus, to: DoubaoTaskStatus): boolean {
  return from === to || (Object.hasOwn(TASK_FLOW, from) && TASK_FLOW[from].includes(to));
}

/** The task as a patch would leave it; what the rules forbid fails with a sentence. */
export function applyTaskPatch(task: DoubaoVideoTask, patch: DoubaoTaskPatch): DoubaoVideoTask {
  const status = patch.status ?? task.status;
  if (!canTaskTransition(task.status, status)) {
    throw new Error(`非法任务状态流转：${task.status} → ${status}`);
  }
  const { videoUrl, localPath, error, ...fields } = { ...task, ...patch };
  const isDone = status === "done";
  if (isDone && !videoUrl?.trim() && !localPath?.trim()) {
    throw new Error("标记完成前请填写视频链接或本地路径");
  }
  return {
    ...fields,
    videoUrl: isDone && videoUrl?.trim() ? readVideoPlace(videoUrl) : (videoUrl ?? undefined),
    localPath: localPath ?? undefined,
    error: error ?? undefined,
    id: task.id,
    status,
    updatedAt: new Date().toISOString(),
  };
}

export function summarizeTasks(
  tasks: readonly DoubaoVideoTask[],
): Record<DoubaoTaskStatus | "total", number> {
  const counts = { total: tasks.length, pending: 0, running: 0, done: 0, error: 0 };
  for (const { status } of tasks) if (Object.hasOwn(counts, status)) counts[status] += 1;
  return counts;
}
