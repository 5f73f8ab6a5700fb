import { RUN_TARGETS } from "../../../../shared/runTargets.ts";
import type { PipelineStage } from "../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { STATE_TONE } from "../../widgets/stateTone.ts";
import type { Tone } from "../../widgets/tone.ts";
import { flattenChapters, nameOf } from "../projects/volumes.ts";
import type { TrackedPipeline } from "./pipelines.ts";

/** Of a run that brought less than it was asked for. */
export const INCOMPLETE = "不完整";

const STATE_TEXT: Record<PipelineStage | "queued" | "incomplete", string> = {
  queued: "排队中",
  planning: "规划中",
  generating: "生成中",
  reviewing: "审校中",
  done: "已完成",
  incomplete: INCOMPLETE,
  error: "失败",
};

/** A run waits until the runs before it on the same work have ended: its first step is past 0. */
export function isWaiting({ stage, progress, done }: TrackedPipeline): boolean {
  return stage === "planning" && progress === 0 && !done;
}

function stateOf(run: TrackedPipeline) {
  if (isWaiting(run)) return "queued";
  return run.stage === "done" && run.result?.shortfall ? "incomplete" : run.stage;
}

export const stateText = (run: TrackedPipeline): string => STATE_TEXT[stateOf(run)];
export const stateTone = (run: TrackedPipeline): Tone => STATE_TONE[stateOf(run)];

/** A chat's run tells only its first step, in the agent's own words. */
export function nameOfRun({ label, sessionId }: Pick<TrackedPipeline, "label" | "sessionId">) {
  return sessionId ? "对话任务" : label || "流水线";
}

type Work = Pick<TrackedPipeline, "kind" | "request">;

/** The id of the volume or chapter that the run works on; empty for the whole book. */
export function targetOf({ kind, request }: Work): string {
  const isPart = kind !== "" && RUN_TARGETS[kind] !== "work";
  return (isPart && request?.targetId) || "";
}

/** What that volume or chapter is called; empty for the whole book. */
export function targetName(run: Work, project: Project | undefined): string {
  const id = targetOf(run);
  if (!id || !project) return "";
  const target =
    project.volumes.find((volume) => volume.id === id) ??
    flattenChapters(project).find(({ chapter }) => chapter.id === id)?.chapter;
  return target ? nameOf(target) : "";
}

/** "「灯塔」", to stand before words that don't name it themselves; empty for the whole book. */
export function targetBefore(words: string, run: Work, project: Project | undefined): string {
  const target = `「${targetName(run, project)}」`;
  return target === "「」" || words.includes(target) ? "" : target;
}
