import { create } from "zustand";
import type { PipelineKind, PipelineRequest } from "../../../../shared/types/pipeline.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { useRoute } from "../../shell/router.ts";
import { type TrackedPipeline, usePipelines } from "../../stores/pipelines/pipelines.ts";
import { targetBefore } from "../../stores/pipelines/runTexts.ts";
import {
  INCOMPLETE,
  problemOf,
  standingFailures,
  toastKind,
} from "../../stores/pipelines/standingFailures.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { openWork, useScriptWriter } from "./useScriptWriter.ts";

/** The runs that the panels start, as the creator reads of them. */
const PIPE_LABEL = {
  "episode-scenes": "解析剧本并拆场",
  "scene-shots": "生成分镜",
  outline: "生成全书大纲",
  "volume-outline": "生成逐卷分集",
} as const satisfies Partial<Record<PipelineKind, string>>;

export type WriterRunKind = keyof typeof PIPE_LABEL;

interface WriterRuns {
  /** The request ids of the runs started here that haven't ended. */
  followed: readonly string[];
  /** Those that ended while their work wasn't in view: told on coming back to it. */
  untold: readonly string[];
  starting: WriterRunKind | null;
  /** The text that the last outline run gave, and for which work. */
  outline: { projectId: string; text: string } | null;
}

const useWriterRuns = create<WriterRuns>(() => ({
  followed: [],
  untold: [],
  starting: null,
  outline: null,
}));
const { getState: runs, setState } = useWriterRuns;
const { toast } = useUi.getState();

const openProject = () =>
  openWork(useScriptWriter.getState(), useProjects.getState().details).project;

/**
 * Starts a run and tells of it. The work is named by whoever asks: another one may be open by the time a
 * save before it is done. Answers whether the run has started.
 */
export async function startWriterRun(
  kind: WriterRunKind,
  projectId: string,
  target: Omit<Partial<PipelineRequest>, "kind" | "projectId"> = {},
): Promise<boolean> {
  const label = PIPE_LABEL[kind];
  setState({ starting: kind });
  const requestId = await usePipelines.getState().run({ ...target, kind, projectId }, label);
  setState({ starting: null });
  if (!requestId) {
    toast(`任务启动失败：请先在「${PAGE_LABEL.settings} → AI 对话」配置可用的文本模型`, "error");
    return false;
  }
  toast(`已启动：${label}`, "info");
  setState(({ followed }) => ({ followed: [...new Set([...followed, requestId])] }));
  // It may have ended before its start was answered.
  tellEnded();
  return true;
}

/** The open work's run of a kind, while it is under way, and the failures of those before it. */
export function useWriterRun(kind: WriterRunKind): {
  run: TrackedPipeline | null;
  isBusy: boolean;
  failures: readonly TrackedPipeline[];
} {
  const projectId = useScriptWriter((state) => state.projectId);
  const { followed, starting } = useWriterRuns();
  const running = usePipelines((state) => state.running);
  const run = followed
    .map((requestId) => running[requestId])
    .findLast((each) => each?.kind === kind && each.projectId === projectId);
  return {
    run: run ?? null,
    isBusy: run !== undefined || starting === kind,
    failures: standingFailures(running, projectId ?? "").filter(
      ({ label }) => label === PIPE_LABEL[kind],
    ),
  };
}

/** The text of the open work's last outline run in this session; empty without one. */
export function useOutlineText(): string {
  const projectId = useScriptWriter((state) => state.projectId);
  const outline = useWriterRuns((state) => state.outline);
  return outline?.projectId === projectId ? outline.text : "";
}

/** The work that the page shows; none while another page is open. */
const shownId = () => (useRoute.getState().page === "scriptWriter" ? openProject()?.id : undefined);

function tellEnded(): void {
  const { running } = usePipelines.getState();
  const ended = runs()
    .followed.map((requestId) => running[requestId])
    .filter((run) => run?.done);
  if (ended.length === 0) return;
  setState(({ followed }) => ({
    followed: followed.filter((requestId) => !ended.some((run) => run?.requestId === requestId)),
  }));
  for (const run of ended) if (run) settle(run);
}

function settle(run: TrackedPipeline): void {
  const { projectId, requestId, kind, result } = run;
  if (result?.ok && (kind === "outline" || kind === "volume-outline")) {
    setState({ outline: { projectId, text: result.text } });
  }
  if (shownId() === projectId) {
    tell(run);
    return;
  }
  setState(({ untold }) => ({ untold: [...untold, requestId] }));
  void useProjects.getState().loadBriefs();
}

/** Another episode may be open by now. What is missing, and why, stands in the panel of the run's own. */
function endOf(run: TrackedPipeline): string {
  const { label, projectId, result } = run;
  const { message = "", shortfall } = result ?? {};
  const target = targetBefore(message, run, useProjects.getState().details[projectId]);
  if (!result?.ok) return `${target}${label}失败`;
  if (shortfall) return `${target}${label}${INCOMPLETE}：${message.replace(shortfall, "")}`;
  return target + (message || `${label} 完成`);
}

/** What the run wrote is read again. What it didn't bring stays in its panel. */
function tell(run: TrackedPipeline): void {
  const { projectId, requestId, result, error, isCancelled } = run;
  if (isCancelled) toast(error ?? "已取消", "info");
  else if (!result?.ok) toast(endOf(run), "error");
  else if (!run.isTold) toast(endOf(run), toastKind(run));
  // A cancelled run may still tell what it kept.
  if (!problemOf(run) && !isCancelled) usePipelines.getState().clearFinished(requestId);
  void useProjects.getState().refreshDetail(projectId);
}

function tellUntold(): void {
  const { untold } = runs();
  const projectId = untold.length > 0 && shownId();
  if (!projectId) return;
  const { running } = usePipelines.getState();
  const isDue = (requestId: string) => running[requestId]?.projectId === projectId;
  setState({ untold: untold.filter((requestId) => !isDue(requestId)) });
  for (const requestId of untold.filter(isDue)) {
    const run = running[requestId];
    if (run) tell(run);
  }
}

usePipelines.subscribe(tellEnded);
useScriptWriter.subscribe(tellUntold);
