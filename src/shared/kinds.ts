import type { ProjectKind } from "./types/project.ts";

export const PROJECT_KIND_META: Record<ProjectKind, { label: string; unit: string; desc: string }> =
  {
    novel: {
      label: "长篇小说",
      unit: "章",
      desc: "卷 / 章两级结构，逐章生成正文，连贯性台账护航",
    },
    short_drama: { label: "短剧", unit: "集", desc: "集脚本 → 场 → 镜头，输出专业分镜脚本" },
    comic_drama: {
      label: "漫剧",
      unit: "话",
      desc: "话 → 场 → 分格，输出画面描述与生图提示词",
    },
  };

/** In the order in which the genres are offered. */
export const PROJECT_KINDS = Object.keys(PROJECT_KIND_META) as ProjectKind[];
