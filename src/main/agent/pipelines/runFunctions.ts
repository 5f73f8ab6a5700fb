import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { RunFunction } from "../run.ts";
import { runChapterDraft } from "./chapterDraft.ts";
import { runChapterReview } from "./chapterReview.ts";
import { runCharacters } from "./characters.ts";
import { runEpisodeScenes } from "./episodeScenes.ts";
import { runIdeaExpand } from "./ideaExpand.ts";
import { runOutline } from "./outline.ts";
import { runSceneShots } from "./sceneShots.ts";
import { runSummary } from "./summary.ts";
import { runVolumeOutline } from "./volumeOutline.ts";
import { runWorldbook } from "./worldbook.ts";

const RUN_FUNCTIONS: Record<PipelineKind, RunFunction> = {
  outline: runOutline,
  characters: runCharacters,
  worldbook: runWorldbook,
  "volume-outline": runVolumeOutline,
  "chapter-draft": runChapterDraft,
  "chapter-review": runChapterReview,
  "episode-scenes": runEpisodeScenes,
  "scene-shots": runSceneShots,
  summary: runSummary,
  "idea-expand": runIdeaExpand,
};

/** The kind arrives unchecked from the page. */
export function findRunFunction(kind: PipelineKind): RunFunction | undefined {
  return Object.hasOwn(RUN_FUNCTIONS, kind) ? RUN_FUNCTIONS[kind] : undefined;
}
