import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Project, ProjectTarget, Volume } from "../../../../shared/types/project.ts";
import { hasPlan, isPlaceholder, isPlannedVolume } from "../../../../shared/work/chapterState.ts";
import {
  missingChapters,
  missingVolumes,
  openChapters,
  stayingChapters,
  whatStays,
} from "../../../../shared/work/volumePlan.ts";
import { nameOf } from "./volumes.ts";

/** Asked before a run takes the place of what stands there. */
export interface RunQuestion {
  title: string;
  desc: string;
  /** The label of the button that agrees. */
  confirm: string;
  /** What the run is started with then. */
  agreed: Pick<PipelineRequest, "overwrite" | "resume">;
  /** The label of one that only resumes, which replaces nothing. */
  other?: string;
}

/**
 * What a new outline of the book would take the place of; null when no volume is planned yet.
 * `isFilling`: it leaves what is planned, if anything is missing.
 */
export function outlineQuestion(
  volumes: readonly Volume[],
  target: ProjectTarget,
  isFilling?: boolean,
): RunQuestion | null {
  const planned = volumes.filter(isPlannedVolume);
  const missing = missingVolumes(volumes, target).length;
  if (planned.length === 0 || (isFilling && missing > 0)) return null;
  return {
    title: "重新生成全书大纲？",
    desc: `已有 ${planned.length} 卷写好梗概，卷名和梗概会换成新的，其他都原样留下。`,
    confirm: "重新生成",
    agreed: { overwrite: true },
    other: missing > 0 ? `只规划缺少的 ${missing} 卷` : undefined,
  };
}

/** The same for a new plan of the volume: what it leaves, takes the place of and adds. */
export function replanQuestion(
  volume: Volume,
  { kind, target }: Pick<Project, "kind" | "target">,
  isFilling?: boolean,
): RunQuestion | null {
  const { chapters } = volume;
  if (chapters.every((chapter) => isPlaceholder(chapter) && !chapter.synopsis.trim())) return null;
  const stays = whatStays(volume, target);
  const open = openChapters(volume, target, stays);
  const missing = missingChapters(volume, target);
  const isPartly = missing > 0 && missing < open.length;
  if (open.length === 0 || (isFilling && isPartly)) return null;
  const { unit } = PROJECT_KIND_META[kind];
  const staying = stayingChapters(chapters, unit, stays);
  const going = chapters.filter((chapter) => !stays(chapter));
  const isNew = !going.some(hasPlan);
  const replaced = going.length;
  const added = open.length - replaced;
  const parts = [
    staying && `${staying}原样留下`,
    replaced > 0 &&
      `${staying ? "其余" : "已有的"} ${replaced} ${unit}会${isNew ? "写上" : "换成新的"}提纲`,
    going.some(({ scenes }) => scenes.length > 0) && "其中的场次与镜头一并换掉",
    added > 0 && `另外新增 ${added} ${unit}`,
  ];
  const action = isNew ? "开始规划" : "重新规划";
  return {
    title: `${action}「${nameOf(volume)}」？`,
    desc: `${parts.filter(Boolean).join("，")}。`,
    confirm: action,
    agreed: isNew ? { resume: true } : { overwrite: true },
    other: isPartly ? `只规划缺少的 ${missing} ${unit}` : undefined,
  };
}
