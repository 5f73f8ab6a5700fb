import { useEffect, useEffectEvent } from "react";
import type { PipelineRequest } from "../../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { type TrackedPipeline, usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { problemOf, toastKind } from "../../../stores/pipelines/standingFailures.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { useUi } from "../../../stores/ui/ui.ts";

/** Tells these runs from those that the workbench starts. */
const LABEL = "从剧本提取角色";

/** Has the model read a work's characters out of its script. */
export async function extractCharacters(
  projectId: string,
  how: Pick<PipelineRequest, "resume"> = {},
): Promise<void> {
  const { toast } = useUi.getState();
  const request = { kind: "characters", projectId, ...how } as const;
  const requestId = await usePipelines.getState().run(request, LABEL);
  if (requestId) toast("已开始从剧本提取角色…");
  else toast(`提取任务启动失败，请先在「${PAGE_LABEL.settings} → AI 对话」配置文本模型`, "error");
}

/** The work's run, until its end has been told; one that failed, until it is tried again or dismissed. */
export function useExtraction(projectId: string): TrackedPipeline | undefined {
  return usePipelines(({ running }) =>
    Object.values(running).findLast((run) => run.projectId === projectId && run.label === LABEL),
  );
}

/** The ends that have been told: a run that brought less than asked for stays. */
const settled = new Set<string>();

/** Tells an end once. After a cancelled run's there may come what it kept. */
export async function tellExtraction(
  ended: TrackedPipeline,
  onChange: (project: Project) => void,
): Promise<void> {
  const { toast } = useUi.getState();
  const { requestId, projectId, result, error, detail, isTold, isCancelled } = ended;
  const end = isCancelled ? `${requestId} cancelled` : requestId;
  if (settled.has(end)) return;
  settled.add(end);
  if (!problemOf(ended) && !isCancelled) usePipelines.getState().clearFinished(requestId);
  if (!result?.ok) {
    toast(error || detail || "角色提取失败", isCancelled ? "info" : "error");
    return;
  }
  const project = await useProjects.getState().loadDetail(projectId, true);
  if (project) onChange(project);
  if (!isTold) toast(result.message || "角色提取完成", toastKind(ended));
}

/** Tells how the work's run ended; of one that ended while nobody was here, on coming back. */
export function useExtractionEnd(projectId: string, onChange: (project: Project) => void): void {
  const run = useExtraction(projectId);
  const tell = useEffectEvent((ended: TrackedPipeline) => tellExtraction(ended, onChange));
  useEffect(() => {
    if (run?.done) void tell(run);
  }, [run]);
}
