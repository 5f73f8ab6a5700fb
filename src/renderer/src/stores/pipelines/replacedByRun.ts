import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { isListRun, unfinishedRun } from "../../../../shared/work/unfinishedRun.ts";
import { outlineQuestion, type RunQuestion, replanQuestion } from "../projects/replanQuestion.ts";
import { flattenChapters } from "../projects/volumes.ts";

/** What the run would take the place of; null when there is nothing yet. */
export function replacedByRun(
  { kind, targetId, instruction = "", resume, overwrite }: Omit<PipelineRequest, "projectId">,
  project: Project,
): RunQuestion | null {
  const isFilling = resume && !overwrite;
  if (kind === "outline") return outlineQuestion(project.volumes, project.target, isFilling);
  if (kind === "volume-outline") {
    const volume = project.volumes.find(({ id }) => id === targetId);
    return volume ? replanQuestion(volume, project, isFilling) : null;
  }
  const chapter = flattenChapters(project).find((each) => each.chapter.id === targetId)?.chapter;
  const scenes = chapter?.scenes.length ?? 0;
  const shots = chapter?.shots.length ?? 0;
  if (!isListRun(kind)) return null;
  const unfinished = chapter && unfinishedRun(chapter, kind, resume ? instruction : undefined);
  if (unfinished && resume) return null;
  const hint = unfinished ? "只差没做完的部分时，可以到「场镜结构」里接着生成。" : "";
  if (kind === "episode-scenes" && scenes > 0) {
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
