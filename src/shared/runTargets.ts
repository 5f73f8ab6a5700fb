import type { PipelineKind } from "./types/pipeline.ts";

export type RunTarget = "work" | "volume" | "chapter";

/** What a run works on. One that works on the whole work does so whatever target it is sent. */
export const RUN_TARGETS = {
  outline: "work",
  characters: "work",
  worldbook: "work",
  "volume-outline": "volume",
  "chapter-draft": "chapter",
  "chapter-review": "chapter",
  "episode-scenes": "chapter",
  "scene-shots": "chapter",
  summary: "chapter",
  "idea-expand": "work",
} as const satisfies Record<PipelineKind, RunTarget>;

/** The kinds of runs that work on a chapter, say. */
export type KindWorkingOn<Target extends RunTarget> = {
  [Kind in PipelineKind]: (typeof RUN_TARGETS)[Kind] extends Target ? Kind : never;
}[PipelineKind];
