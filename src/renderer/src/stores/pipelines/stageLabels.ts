/*
 * Gives each pipeline stage a Chinese label; Record requires them all.
 */
import type { PipelineStage } from "../../../../shared/types/pipeline.ts";

export const STAGE_TEXT: Record<PipelineStage, string> = {
  planning: "规划中",
  generating: "生成中",
  reviewing: "审校中",
  done: "已完成",
  error: "失败",
};
