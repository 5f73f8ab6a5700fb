/*
 * Holds, for each kind of run, the function that works out what the creator must agree to lose, or
 * null when the kind replaces nothing. The outline kinds pass their volumes on to shared question
 * builders, and the two list kinds go through listQuestion. A null from a function also means that
 * there is nothing to ask, and askToRun then goes ahead.
 */
import type { PipelineKind, PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { type ListRun, unfinishedRun } from "../../../../shared/work/unfinishedRun.ts";
import { outlineQuestion, type RunQuestion, replanQuestion } from "../projects/replanQuestion.ts";
import { flattenChapters } from "../projects/volumes.ts";

type How = Omit<PipelineRequest, "kind" | "projectId">;

/** What a run would take the place of, if anything stands there; null for a kind that never does. */
export const replacedByRun: Record<
  PipelineKind,
  ((how: How, project: Project) => RunQuestion | null) | null
> = {
  outline: (how, { volumes, target }) => outlineQuestion(volumes, target, isFilling(how)),
  "volume-outline": (how, project) => {
    // A target that is no longer in the project brings no question.
    const volume = project.volumes.find(({ id }) => id === how.targetId);
    return volume ? replanQuestion(volume, project, isFilling(how)) : null;
  },
  "episode-scenes": (how, project) => listQuestion("episode-scenes", how, project),
  "scene-shots": (how, project) => listQuestion("scene-shots", how, project),
  characters: null,
  worldbook: null,
  "chapter-draft": null,
  "chapter-review": null,
  summary: null,
  "idea-expand": null,
};

/**
 * An overwrite outweighs a resume: with both set, the run counts as replacing and not as filling
 * gaps.
 */
const isFilling = ({ resume, overwrite }: How) => resume && !overwrite;

function listQuestion(
  kind: ListRun,
  { targetId, instruction = "", resume }: How,
  project: Project,
): RunQuestion | null {
  const chapter = flattenChapters(project).find((each) => each.chapter.id === targetId)?.chapter;
  const scenes = chapter?.scenes.length ?? 0;
  const shots = chapter?.shots.length ?? 0;
  const unfinished = chapter && unfinishedRun(chapter, kind, resume ? instruction : undefined);
  // Resuming an unfinished list needs no consent. If nothing is unfinished, a resume is asked
  // about like any other run.
  if (unfinished && resume) return null;
  const hint = unfinished ? "只差没做完的部分时，可以到「场镜结构」里接着生成。" : "";
  if (kind === "episode-scenes" && scenes > 0) {
    // With 3 scenes and 8 shots the text counts both; with 0 shots it names the scenes alone.
    const withShots = shots > 0 ? `和 ${shots} 个镜头` : "";
    return {
      title: "重新拆场？",
      desc: `本集已有 ${scenes} 场${withShots}，重新拆场会覆盖它们。${hint}`,
      confirm: "重新拆场",
      agreed: { overwrite: true },
    };
  }
  if (kind === "scene-shots" && shots > 0) {
    return {
      title: "重新拆镜头？",
      desc: `本集已有 ${shots} 个镜头，重新生成会覆盖现有分镜。${hint}`,
      confirm: "重新生成",
      agreed: { overwrite: true },
    };
  }
  return null;
}
