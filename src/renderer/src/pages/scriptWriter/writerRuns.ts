import type { PipelineKind, PipelineRequest } from "../../../../shared/types/pipeline.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { usePipelines } from "../../stores/pipelines/pipelines.ts";
import { useStartedRuns } from "../../stores/pipelines/useStartedRuns.ts";
import { useScriptWriter } from "./useScriptWriter.ts";

/** The runs that the panels start, as the creator reads of them. */
const PIPE_LABEL = {
  "episode-scenes": "解析剧本并拆场",
  "scene-shots": "生成分镜",
  outline: "生成全书大纲",
  "volume-outline": "生成逐卷分集",
} as const satisfies Partial<Record<PipelineKind, string>>;

export type WriterRunKind = keyof typeof PIPE_LABEL;

/**
 * Starts a run and tells of it. The work is named by whoever asks: another one may be open by the time a
 * save before it is done. Answers whether the run has started.
 */
export async function startWriterRun(
  kind: WriterRunKind,
  projectId: string,
  target: Omit<Partial<PipelineRequest>, "kind" | "projectId"> = {},
): Promise<boolean> {
  const failed = `任务启动失败：请先在「${PAGE_LABEL.settings} → AI 对话」配置可用的文本模型`;
  const request = { ...target, kind, projectId };
  const requestId = await usePipelines.getState().run(request, PIPE_LABEL[kind], { failed });
  return requestId !== null;
}

/** The open work's runs of a kind. */
export function useWriterRun(kind: WriterRunKind) {
  const projectId = useScriptWriter((state) => state.projectId);
  const isStarting = usePipelines(({ starting }) => starting.some((each) => each.kind === kind));
  const runs = useStartedRuns(projectId, PIPE_LABEL[kind]);
  return { ...runs, isBusy: isStarting || runs.run !== undefined };
}

/** The text of the open work's last outline run in this session; empty without one. */
export function useOutlineText(): string {
  const projectId = useScriptWriter((state) => state.projectId);
  const labels: readonly string[] = [PIPE_LABEL.outline, PIPE_LABEL["volume-outline"]];
  const last = usePipelines(({ running }) =>
    Object.values(running).findLast(
      (run) => run.projectId === projectId && labels.includes(run.label) && run.result?.ok,
    ),
  );
  return last?.result?.text ?? "";
}
