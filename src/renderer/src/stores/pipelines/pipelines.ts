import { create } from "zustand";
import type {
  PipelineEvent,
  PipelineKind,
  PipelineLevel,
  PipelineRequest,
  PipelineResult,
  PipelineStage,
} from "../../../../shared/types/pipeline.ts";
import { api } from "../../api/bridge.ts";
import { onProjectRemoved } from "../projects/projects.ts";
import { onPipelineEvent } from "../ui/ui.ts";
import { problemOf, withoutTriedAgain } from "./standingFailures.ts";

export interface TrackedPipeline {
  requestId: string;
  /** The chat whose command started the run; empty for every other run. */
  sessionId: string;
  /** Empty for a run that this store didn't start, and so is the kind. */
  projectId: string;
  kind: PipelineKind | "";
  /** What was asked for; missing for a run that this store didn't start. */
  request?: PipelineRequest;
  label: string;
  stage: PipelineStage;
  progress: number;
  detail?: string;
  level?: PipelineLevel;
  result?: PipelineResult;
  done: boolean;
  error?: string;
  /** Ended on the creator's wish: no failure. */
  isCancelled?: boolean;
  /** The creator heard of its success on another page. */
  isTold?: boolean;
  /** Milliseconds since the epoch. */
  startedAt: number;
}

interface PipelinesStore {
  /** By request id, in the order in which the runs first appeared. */
  running: Readonly<Record<string, TrackedPipeline>>;
  /** The run's request id. A failure reaches the caller. */
  start: (request: PipelineRequest, label: string) => Promise<string>;
  /** As `start`, but null in place of a failure. */
  run: (request: PipelineRequest, label: string) => Promise<string | null>;
  /** A failure reaches the caller. */
  cancel: (requestId: string) => Promise<void>;
  /** Follows every run's events until the function returned is called. */
  attach: () => () => void;
  clearFinished: (requestId: string) => void;
}

function follow(event: PipelineEvent, earlier: TrackedPipeline | undefined): TrackedPipeline {
  const { requestId, sessionId, stage, progress, detail, level } = event;
  return {
    requestId,
    sessionId,
    projectId: earlier?.projectId ?? "",
    kind: earlier?.kind ?? "",
    request: earlier?.request,
    label: earlier?.label ?? event.label,
    stage,
    progress,
    detail,
    level,
    result: event.result ?? earlier?.result,
    done: stage === "done" || stage === "error",
    error: stage === "error" ? detail || "生成失败" : undefined,
    // What a cancelled run kept is told as that of a run that ended early.
    isCancelled: earlier?.isCancelled && !event.result?.ok,
    startedAt: earlier?.startedAt ?? Date.now(),
  };
}

/** The second click of a double click comes within this time, and so does the repeat of a held key. */
const SAME_PRESS_MS = 1000;

/** Whether a run would end with the window. */
export function hasUnfinishedRuns(): boolean {
  return Object.values(usePipelines.getState().running).some(({ done }) => !done);
}

export const usePipelines = create<PipelinesStore>((set, get) => {
  function track(
    requestId: string,
    next: (earlier: TrackedPipeline | undefined) => TrackedPipeline | undefined,
  ): void {
    set((state) => {
      const record = next(state.running[requestId]);
      return record ? { running: { ...state.running, [requestId]: record } } : state;
    });
  }

  async function begin(request: PipelineRequest, label: string): Promise<string> {
    const { requestId } = await api.pipeline.run(request);
    // A run's events may come before this answer, the last one included.
    track(requestId, (earlier) => ({
      requestId,
      sessionId: "",
      stage: "planning",
      progress: 0,
      done: false,
      startedAt: Date.now(),
      ...earlier,
      projectId: request.projectId,
      kind: request.kind,
      request,
      label,
    }));
    set(({ running }) => {
      const run = running[requestId];
      return run ? { running: withoutTriedAgain(running, run) } : {};
    });
    return requestId;
  }

  /** What is being started, by its request. */
  const starting = new Map<string, Promise<string>>();

  return {
    running: {},

    // Each run is paid for: a button that is pressed twice starts one.
    start: async (request, label) => {
      const words = JSON.stringify(request);
      const twin = Object.values(get().running).find(
        (run) =>
          !run.done &&
          Date.now() - run.startedAt < SAME_PRESS_MS &&
          JSON.stringify(run.request) === words,
      );
      if (twin) return twin.requestId;
      const start =
        starting.get(words) ?? begin(request, label).finally(() => starting.delete(words));
      starting.set(words, start);
      return start;
    },

    run: (request, label) =>
      get()
        .start(request, label)
        .catch(() => null),

    cancel: async (requestId) => {
      await api.pipeline.cancel(requestId);
      // A run that ended while the cancel was on its way keeps its outcome.
      track(requestId, (earlier) =>
        earlier && !earlier.done
          ? { ...earlier, done: true, stage: "error", error: "已取消", isCancelled: true }
          : undefined,
      );
    },

    attach: () =>
      onPipelineEvent((event) => track(event.requestId, (earlier) => follow(event, earlier))),

    clearFinished: (requestId) =>
      set(({ running: { [requestId]: _, ...running } }) => ({ running })),
  };
});

/** Ends the runs on what the creator has deleted, and forgets those that failed there. `id` names a work or a chapter. */
export function endRunsOn(id: string): void {
  const { running, cancel, clearFinished } = usePipelines.getState();
  for (const run of Object.values(running)) {
    if (run.projectId !== id && run.request?.targetId !== id) continue;
    if (!run.done) cancel(run.requestId).catch(() => {});
    else if (problemOf(run)) clearFinished(run.requestId);
  }
}

onProjectRemoved(endRunsOn);
