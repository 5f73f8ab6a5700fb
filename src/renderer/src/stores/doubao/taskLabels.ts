import type { DoubaoTaskStatus } from "../../../../shared/types/doubao.ts";

export const TASK_STATUS_TEXT: Record<DoubaoTaskStatus, string> = {
  pending: "待回填",
  running: "生成中",
  done: "已完成",
  error: "失败",
};

/** The question before a task that has a video to open is deleted. */
export const PLACE_GOES = "这条任务记着视频的地址，删除后就不能再从这里打开它。";
