import { create } from "zustand";
import type {
  PipelineEvent,
  PipelineKind,
  PipelineRequest,
  PipelineResult,
  PipelineStage,
} from "../../../../shared/types/pipeline.ts";
import { api } from "../../api/bridge.ts";
import { onProjectRemoved } from "../projects/projects.ts";
import { onPipelineEvent, useUi } from "../ui/ui.ts";
import { askToRun } from "./askToRun.ts";
import { problemOf } from "./standingFailures.ts";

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
  /** What the core calls the present step. */
  step: string;
  stage: PipelineStage;
  progress: number;
  detail?: string;
  result?: PipelineResult;
  done: boolean;
  error?: string;
  /** Ended on the creator's wish: no failure. */
  isCancelled?: boolean;
  /** What came of it, or didn't, needs to be shown no more. */
  isDismissed?: boolean;
  /** Milliseconds since the epoch. */
  startedAt: number;
}

interface PipelinesStore {
  /** By request id, in the order in which the runs first appeared. */
  running: Readonly<Record<string, TrackedPipeline>>;
  /** What the core was asked for and hasn't answered yet. */
  starting: readonly PipelineRequest[];
  /**
   * Starts a run, after the creator has agreed to what it takes the place of in the work. Answers its request
   * id, or null when the creator doesn't want it. A failure reaches the caller.
   */
  start: (request: PipelineRequest, label: string) => Promise<string | null>;
  /** The same, and tells whether it has started; null also when it hasn't. */
  run: (
    request: PipelineRequest,
    label: string,
    words?: { started?: string; failed?: string },
  ) => Promise<string | null>;
  /** A failure reaches the caller. */
  cancel: (requestId: string) => Promise<void>;
  /** Follows every run's events until the function returned is called. */
  attach: () => () => void;
  dismiss: (requestId: string) => void;
}

function follow(event: PipelineEvent, earlier: TrackedPipeline | undefined): TrackedPipeline {
  const { requestId, sessionId, stage, progress, detail } = event;
  return {
    requestId,
    sessionId,
    projectId: earlier?.projectId ?? "",
    kind: earlier?.kind ?? "",
    request: earlier?.request,
    label: earlier?.label ?? event.label,
    step: event.label,
    stage,
    progress,
    detail,
    // What it wrote is in the work, which may be a whole book.
    result: event.result ? { ...event.result, patch: undefined } : earlier?.result,
    done: stage === "done" || stage === "error",
    error: stage === "error" ? detail || "生成失败" : undefined,
    // What a cancelled run has made is told as that of a run that ended early.
    isCancelled: earlier?.isCancelled && !event.result?.ok,
    startedAt: earlier?.startedAt ?? Date.now(),
  };
}

/** The second click of a double click comes within this time, and so does the repeat of a held key. */
const SAME_PRESS_MS = 1000;

function isSameWork(a: PipelineRequest, b: PipelineRequest): boolean {
  const workOf = ({ kind, projectId, targetId, instruction = "" }: PipelineRequest) =>
    [kind, projectId, targetId, instruction].join("\n");
  return workOf(a) === workOf(b);
}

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

  async function begin(asked: PipelineRequest, label: string): Promise<string | null> {
    const isAgain = Object.values(get().running).some(
      ({ done, request }) => !done && request && isSameWork(request, asked),
    );
    const request = await askToRun(asked, isAgain);
    if (!request) return null;
    set(({ starting }) => ({ starting: [...starting, request] }));
    try {
      const { requestId } = await api.pipeline.run(request);
      // A run's events may come before this answer, the last one included.
      track(requestId, (earlier) => ({
        requestId,
        sessionId: "",
        step: "",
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
      return requestId;
    } finally {
      set(({ starting }) => ({ starting: starting.filter((each) => each !== request) }));
    }
  }

  /** The presses whose runs haven't started yet, by their requests. */
  const pressed = new Map<string, Promise<string | null>>();

  return {
    running: {},
    starting: [],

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
        pressed.get(words) ?? begin(request, label).finally(() => pressed.delete(words));
      pressed.set(words, start);
      return start;
    },

    run: async (
      request,
      label,
      { started = `已启动：${label}`, failed = "没有启动成功，请再试一次。" } = {},
    ) => {
      const { toast } = useUi.getState();
      try {
        const requestId = await get().start(request, label);
        if (requestId) toast(started);
        return requestId;
      } catch {
        toast(failed, "error");
        return null;
      }
    },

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

    dismiss: (requestId) =>
      track(requestId, (earlier) => earlier && { ...earlier, isDismissed: true }),
  };
});

/** Ends the runs on what the creator has deleted, and forgets those that failed there. `id` names a work or a chapter. */
export function endRunsOn(id: string): void {
  const { running, cancel, dismiss } = usePipelines.getState();
  for (const run of Object.values(running)) {
    if (run.projectId !== id && run.request?.targetId !== id) continue;
    if (!run.done) cancel(run.requestId).catch(() => {});
    else if (problemOf(run)) dismiss(run.requestId);
  }
}

onProjectRemoved(endRunsOn);
