import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type {
  PipelineEvent,
  PipelineRequest,
  PipelineResult,
} from "../../../../shared/types/pipeline.ts";
import { useRoute } from "../../shell/router.ts";
import { usePipelines } from "../../stores/pipelines/pipelines.ts";
import { standingFailures } from "../../stores/pipelines/standingFailures.ts";
import { say } from "../../stores/ui/said.ts";
import { onPipelineEvent, useUi } from "../../stores/ui/ui.ts";
import type { StudioRunState } from "../../studio/StudioProgress.tsx";

export type PlanRequest = PipelineRequest & { kind: "outline" | "volume-outline" };

interface PlanRun {
  /** A start waits for its answer. */
  isStarting: boolean;
  /** The last run that was started or found here for the chosen work. */
  run: (StudioRunState & { kind: PlanRequest["kind"]; request?: PlanRequest }) | null;
  /** What the run planned, as text. */
  result: string;
  isResultOpen: boolean;
}

const KIND_LABEL: Record<PlanRequest["kind"], string> = {
  outline: "生成全书大纲",
  "volume-outline": "生成逐章提纲",
};

const NO_RUN: PlanRun = { isStarting: false, run: null, result: "", isResultOpen: true };

/** Goes on while the page isn't shown. */
export const usePlanRun = create<PlanRun>(() => NO_RUN);

const { toast } = useUi.getState();
const { getState: state, setState } = usePlanRun;

export function isBusy({ isStarting, run }: PlanRun): boolean {
  return isStarting || (run !== null && !run.done);
}

export function forgetRun(): void {
  setState(NO_RUN);
}

/** Shows a plan of the novel that is being made already, or what went wrong with one, whoever started it. */
export function followRunOn(projectId: string): void {
  if (isBusy(state())) return;
  const { running } = usePipelines.getState();
  const failures = state().run ? [] : standingFailures(running, projectId);
  const unfinished = Object.values(running).filter(
    (run) => run.projectId === projectId && !run.done,
  );
  for (const run of [...failures, ...unfinished]) {
    const { kind, request } = run;
    if (kind !== "outline" && kind !== "volume-outline") continue;
    const error = run.error ?? whatIsMissing(run.result);
    const own = { kind, error, request: request && { ...request, kind } };
    setState({ run: { ...run, ...own }, result: run.result?.text ?? "" });
  }
}

export async function startRun(request: PlanRequest): Promise<void> {
  if (isBusy(state())) return;
  setState({ isStarting: true });
  // A refusal may come before the answer that names the run.
  const early: PipelineEvent[] = [];
  const stop = onPipelineEvent((event) => early.push(event));
  try {
    const { kind } = request;
    const requestId = await usePipelines.getState().start(request, KIND_LABEL[kind]);
    say(`已启动：${KIND_LABEL[kind]}`);
    const run = { requestId, kind, request, label: KIND_LABEL[kind], done: false };
    setState({ run: { ...run, stage: "planning", progress: 0 }, result: "" });
    early.forEach(follow);
  } catch (error) {
    toast(messageOf(error, "启动生成失败"), "error");
  } finally {
    stop();
    setState({ isStarting: false });
  }
}

/** With what the run did bring; nothing when it brought everything. */
const whatIsMissing = (result?: PipelineResult) => result?.shortfall && result.message;

function follow(event: PipelineEvent): void {
  const { run } = state();
  if (!run || event.requestId !== run.requestId) return;
  const { stage, progress, detail, level } = event;
  const shortfall = whatIsMissing(event.result);
  const error = stage === "error" ? detail || "生成失败" : shortfall;
  const done = stage === "done" || stage === "error";
  const label = shortfall ? KIND_LABEL[run.kind] : event.label || run.label;
  setState({ run: { ...run, stage, progress, detail, level, label, done, error } });
  if (event.result?.text) setState({ result: event.result.text, isResultOpen: true });
  // Elsewhere nobody would know what failed; the page tells it on coming back.
  if (error && useRoute.getState().page === "outlinePlan") toast(error, "error");
}

onPipelineEvent(follow);

export async function cancelRun(): Promise<void> {
  const { run } = state();
  if (!run) return;
  try {
    await usePipelines.getState().cancel(run.requestId);
  } catch {
    toast("取消失败", "error");
    return;
  }
  const { run: now } = state();
  // A run that ended while the cancel was on its way keeps its outcome.
  if (now?.requestId !== run.requestId || now.done) return;
  setState({ run: { ...now, done: true, stage: "error", error: "已取消" } });
}
