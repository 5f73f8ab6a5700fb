import { holdsText, isPlaceholder } from "../../../../shared/chapterState.ts";
import type { Volume } from "../../../../shared/types/project.ts";
import { nameOf } from "./volumes.ts";

/** Asked before a run that the core starts only with leave to overwrite. */
export interface Replacement {
  title: string;
  desc: string;
  confirm: string;
}

/** What a new plan of the volume would take the place of; null when nothing stands there yet. */
export function replanQuestion(volume: Volume): Replacement | null {
  const { chapters } = volume;
  if (chapters.every((chapter) => isPlaceholder(chapter) && !chapter.synopsis.trim())) return null;
  const losesScenes = chapters.some((each) => !holdsText(each) && each.scenes.length > 0);
  const scenes = losesScenes ? "，其中的场次与镜头一并换掉" : "";
  return {
    title: `重新规划「${nameOf(volume)}」？`,
    desc: `已有正文的章节原样留下，其余会换成新的提纲${scenes}。`,
    confirm: "重新规划",
  };
}
