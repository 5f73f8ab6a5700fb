import type { DoubaoTaskStatus } from "../../../../shared/types/doubao.ts";

export const TASK_STATUS_TEXT: Record<DoubaoTaskStatus, string> = {
  pending: "待回填",
  running: "生成中",
  done: "已完成",
  error: "失败",
};
