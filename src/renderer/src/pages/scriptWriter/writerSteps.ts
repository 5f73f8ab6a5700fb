import type { Chapter, Project } from "../../../../shared/types/project.ts";
import type { WriterStepId } from "../../shell/router.ts";

export interface WriterStep {
  id: WriterStepId;
  label: string;
  desc: string;
}

/** In the order of the navigation. */
export const WRITER_STEPS: readonly WriterStep[] = [
  { id: "parse", label: "剧本解析", desc: "上传 / 粘贴 → 拆场统计" },
  { id: "diagnose", label: "剧本诊断", desc: "六维体检 + 修正稿" },
  { id: "outline", label: "大纲与分集", desc: "流水线 / 自由生成" },
  { id: "characters", label: "人物设定", desc: "欲望 / 秘密 / 弧光" },
  { id: "dialogue", label: "对白打磨", desc: "潜台词 / 口语 / 节奏" },
  { id: "shots", label: "分镜与出片", desc: "镜头表 / 视频生成" },
];

export function stepOf(id: WriterStepId): WriterStep {
  const step = WRITER_STEPS.find((each) => each.id === id);
  if (!step) throw new Error(`No step ${id}`);
  return step;
}

/** Which steps have left something behind; diagnosis and dialogue are tools that leave nothing. */
export function writerStepDone(
  project: Project | null,
  chapter: Chapter | null,
): Record<WriterStepId, boolean> {
  const chapters = project?.volumes.flatMap((volume) => volume.chapters) ?? [];
  return {
    parse: chapter !== null && (Boolean(chapter.content?.trim()) || chapter.wordCount > 0),
    diagnose: false,
    outline: chapters.some(({ synopsis, beats }) => synopsis?.trim() || beats?.length > 0),
    characters: (project?.characters.length ?? 0) > 0,
    dialogue: false,
    shots: (chapter?.shots?.length ?? 0) > 0,
  };
}
