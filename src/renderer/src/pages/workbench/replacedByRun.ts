import type { PipelineKind } from "../../../../shared/types/pipeline.ts";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { outlineQuestion, replanQuestion } from "../../stores/projects/replanQuestion.ts";
import { volumeOfChapter } from "../../stores/projects/volumes.ts";
import type { Question } from "../../widgets/useQuestion.tsx";

/** What the run would take the place of; null when there is nothing yet. */
export function replacedByRun(
  kind: PipelineKind,
  project: Project,
  chapter: Chapter | null,
): Question | null {
  if (kind === "outline") return outlineQuestion(project.volumes);
  if (kind === "volume-outline") {
    const volume = volumeOfChapter(project.volumes, chapter?.id);
    return volume ? replanQuestion(volume) : null;
  }
  const scenes = chapter?.scenes.length ?? 0;
  const shots = chapter?.shots.length ?? 0;
  if (kind === "episode-scenes" && scenes > 0) {
    const withShots = shots > 0 ? `和 ${shots} 个镜头` : "";
    return {
      title: "重新拆场？",
      desc: `本集已有 ${scenes} 场${withShots}，重新拆场会覆盖它们。`,
      confirm: "重新拆场",
    };
  }
  if (kind === "scene-shots" && shots > 0) {
    return {
      title: "重新拆镜头？",
      desc: `本集已有 ${shots} 个镜头，重新生成会覆盖现有分镜。`,
      confirm: "重新生成",
    };
  }
  return null;
}
