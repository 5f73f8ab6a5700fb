import type { PipelineRequest } from "../../../../../shared/types/pipeline.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { useStartedRuns } from "../../../stores/pipelines/useStartedRuns.ts";

const LABEL = "从剧本提取角色";

/** Has the model read a work's characters out of its script. */
export async function extractCharacters(
  projectId: string,
  how: Pick<PipelineRequest, "resume"> = {},
): Promise<void> {
  await usePipelines.getState().run({ kind: "characters", projectId, ...how }, LABEL, {
    started: "已开始从剧本提取角色…",
    failed: `提取任务启动失败，请先在「${PAGE_LABEL.settings} → AI 对话」配置文本模型`,
  });
}

export const useExtraction = (projectId: string) => useStartedRuns(projectId, LABEL);
