import type {
  PipelineEvent,
  PipelineRequest,
  PipelineResult,
  PipelineStage,
} from "../../shared/types/pipeline.ts";
import type { Project } from "../../shared/types/project.ts";

/** Reports one step of a run; nothing more once the run has been cancelled. */
export type Send = (
  stage: PipelineStage,
  progress: number,
  label: string,
  extras?: Pick<PipelineEvent, "detail" | "level" | "result">,
) => void;

/**
 * The work of one pipeline kind. `project` is the copy read when the run's turn came: good for
 * prompts, out of date by the time the model has answered. Writing goes through `writeToProject`.
 * `asked` is the project as it was when the creator asked for the run.
 */
export type RunFunction = (
  req: PipelineRequest,
  project: Project,
  send: Send,
  signal: AbortSignal,
  asked: Project | null,
) => Promise<PipelineResult>;
