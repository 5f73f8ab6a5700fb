import { holdsText, isPlaceholder } from "../../../../shared/chapterState.ts";
import type { Volume } from "../../../../shared/types/project.ts";
import type { Question } from "../../widgets/useQuestion.tsx";
import { nameOf } from "./volumes.ts";

const NOT_PLANNED = /^（待生成.*）$/;

/** What a new outline of the book would take the place of; null when no volume is planned yet. */
export function outlineQuestion(volumes: readonly Volume[]): Question | null {
  const planned = volumes.filter(({ premise }) => premise && !NOT_PLANNED.test(premise));
  if (planned.length === 0) return null;
  return {
    title: "重新生成全书大纲？",
    desc: `已有 ${planned.length} 卷写好梗概，卷名和梗概会换成新的；章节和正文原样留下。`,
    confirm: "重新生成",
  };
}

/** What a new plan of the volume would take the place of; null when nothing stands there yet. */
export function replanQuestion(volume: Volume): Question | null {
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
