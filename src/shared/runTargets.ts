import type { PipelineKind } from "./types/pipeline.ts";

export type RunTarget = "work" | "volume" | "chapter";

/** What a run works on. One for the whole work looks at no `targetId`. */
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

/** The kinds of runs with that target. */
export type KindWorkingOn<Target extends RunTarget> = {
  [Kind in PipelineKind]: (typeof RUN_TARGETS)[Kind] extends Target ? Kind : never;
}[PipelineKind];
