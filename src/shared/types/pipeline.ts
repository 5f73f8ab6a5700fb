import type { Project, ReviewResult } from "./project.ts";

export type PipelineKind =
  | "outline"
  | "characters"
  | "worldbook"
  | "volume-outline"
  | "chapter-draft"
  | "chapter-review"
  | "episode-scenes"
  | "scene-shots"
  | "summary"
  | "idea-expand";

export interface PipelineRequest {
  kind: PipelineKind;
  projectId: string;
  targetId?: string;
  instruction?: string;
  overwrite?: boolean;
  /**
   * Goes on with the list that the last run left unfinished, if what it is made from hasn't changed. A plan
   * without `overwrite` makes only what is missing.
   */
  resume?: boolean;
  model?: string;
}

export type PipelineStage = "planning" | "generating" | "reviewing" | "done" | "error";

export type PipelineLevel = "info" | "warn" | "error";

export interface PipelineResult {
  kind: PipelineKind;
  ok: boolean;
  text: string;
  message: string;
  /** The top-level project fields that the run wrote, each whole. */
  patch?: Partial<Project>;
  review?: ReviewResult;
  /** What was asked for and isn't there, and why; the message ends with it. */
  shortfall?: string;
}

export interface PipelineEvent {
  sessionId: string;
  requestId: string;
  stage: PipelineStage;
  progress: number;
  label: string;
  detail?: string;
  level?: PipelineLevel;
  result?: PipelineResult;
}
