import { holdsText, isPlaceholder } from "../../../../shared/chapterState.ts";
import type { PipelineKind } from "../../../../shared/types/pipeline.ts";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { nameOf } from "../../stores/projects/volumes.ts";
import { volumeOfChapter } from "./genActions.ts";

/** The question before a run that the core starts only with leave to overwrite. */
export interface Replacement {
  title: string;
  desc: string;
  confirm: string;
}

/** What the run would take the place of; null when there is nothing yet. */
export function replacedByRun(
  kind: PipelineKind,
  project: Project,
  chapter: Chapter | null,
): Replacement | null {
  if (kind === "volume-outline") {
    const volume = volumeOfChapter(project, chapter);
    if (!volume || volume.chapters.every(isPlaceholder)) return null;
    const losesScenes = volume.chapters.some((each) => !holdsText(each) && each.scenes.length > 0);
    const scenes = losesScenes ? "，其中的场次与镜头一并换掉" : "";
    return {
      title: `重新规划「${nameOf(volume)}」？`,
      desc: `已有正文的章节原样留下，其余会换成新的提纲${scenes}。`,
      confirm: "重新规划",
    };
  }
  const scenes = chapter?.scenes.length ?? 0;
  const shots = chapter?.shots.length ?? 0;
  if (kind === "episode-scenes" && scenes > 0) {
    const next = shots > 0 ? "现有镜头对应的是原来的场次，之后请再执行一次「场拆镜头」。" : "";
    return {
      title: "重新拆场？",
      desc: `本集已有 ${scenes} 场，重新拆场会覆盖它们。${next}`,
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
