import type { ProjectTarget, Volume } from "../../../../shared/types/project.ts";
import { hasPlan, isPlaceholder, isPlannedVolume } from "../../../../shared/work/chapterState.ts";
import { openChapters, stayingChapters, whatStays } from "../../../../shared/work/volumePlan.ts";
import type { Question } from "../../widgets/useQuestion.tsx";
import { nameOf } from "./volumes.ts";

/** What a new outline of the book would take the place of; null when no volume is planned yet. */
export function outlineQuestion(volumes: readonly Volume[]): Question | null {
  const planned = volumes.filter(isPlannedVolume);
  if (planned.length === 0) return null;
  return {
    title: "重新生成全书大纲？",
    desc: `已有 ${planned.length} 卷写好梗概，卷名和梗概会换成新的；章节和正文原样留下。`,
    confirm: "重新生成",
  };
}

/**
 * What a new plan of the volume leaves, takes the place of and adds; null when nothing stands there yet.
 * `resume`: it goes on where the last one ended.
 */
export function replanQuestion(
  volume: Volume,
  target: ProjectTarget,
  resume?: boolean,
): Question | null {
  const { chapters } = volume;
  if (chapters.every((chapter) => isPlaceholder(chapter) && !chapter.synopsis.trim())) return null;
  const stays = whatStays(volume, target, resume);
  const open = openChapters(volume, target, stays);
  if (open.length === 0) return null;
  const staying = stayingChapters(chapters, stays);
  const going = chapters.filter((chapter) => !stays(chapter));
  const isNew = !going.some(hasPlan);
  const replaced = open.filter(({ id }) => id).length;
  const added = open.length - replaced;
  const dropped = going.length - replaced;
  const parts = [
    staying && `${staying}原样留下`,
    replaced > 0 &&
      `${staying ? "其余" : "已有的"} ${replaced} 章会${isNew ? "写上" : "换成新的"}提纲`,
    dropped > 0 && `最后 ${dropped} 章会去掉`,
    going.some(({ scenes }) => scenes.length > 0) && "其中的场次与镜头一并换掉",
    added > 0 && `另外新增 ${added} 章`,
  ];
  const action = isNew ? "开始规划" : "重新规划";
  return {
    title: `${action}「${nameOf(volume)}」？`,
    desc: `${parts.filter(Boolean).join("，")}。`,
    confirm: action,
  };
}
