import { randomUUID } from "node:crypto";
import { PROJECT_KIND_META } from "../../../shared/kinds.ts";
import type {
  Chapter,
  Project,
  ProjectInit,
  ProjectKind,
  ProjectTarget,
} from "../../../shared/types/project.ts";
import type { WorkspaceDoc } from "../../../shared/types/workspace.ts";
import { NO_OUTLINE } from "../../../shared/work/chapterState.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";

const FIRST_CHAPTERS_AT_MOST = 3;

/** A new project with its starter structure: one volume, up to three chapters, two documents. */
export function newProject(init: ProjectInit): Project {
  const createdAt = new Date().toISOString();
  const title = (init.title || "未命名作品").trim();
  const premise = (init.premise || "").trim();
  const target = init.target ?? {};
  return {
    id: randomUUID(),
    kind: init.kind,
    title,
    premise,
    target: plannedSize(target),
    characters: [],
    worldbook: [],
    styleBible: { globalStyle: "", cameraLanguage: "", artDirection: "" },
    volumes: [
      {
        id: randomUUID(),
        title: init.kind === "novel" ? "第一卷" : "第一季",
        order: 1,
        premise: NO_OUTLINE,
        chapters: firstChapters(init.kind, target.chaptersPerVolume),
      },
    ],
    continuity: [],
    artifacts: [],
    docs: starterDocs(title, premise, createdAt),
    director: {
      name: "第一场",
      environment: "夜 · 室外 · 月光明亮的山谷",
      keyframes: [],
      updatedAt: createdAt,
    },
    createdAt,
    updatedAt: createdAt,
  };
}

function plannedSize(target: Partial<ProjectTarget>): ProjectTarget {
  return {
    volumes: target.volumes ?? 1,
    chaptersPerVolume: target.chaptersPerVolume ?? 3,
    wordsPerChapter: target.wordsPerChapter ?? 2500,
    ...(target.episodeMinutes != null && { episodeMinutes: target.episodeMinutes }),
  };
}

function firstChapters(kind: ProjectKind, planned: number | undefined): Chapter[] {
  const wanted = planned || FIRST_CHAPTERS_AT_MOST;
  const count = Math.trunc(Math.min(Math.max(wanted, 1), FIRST_CHAPTERS_AT_MOST));
  const { unit } = PROJECT_KIND_META[kind] ?? PROJECT_KIND_META.short_drama;
  return Array.from({ length: count }, (_, index) =>
    newChapter({ id: randomUUID(), title: `第${index + 1}${unit}`, order: index + 1 }),
  );
}

function starterDocs(title: string, premise: string, updatedAt: string): WorkspaceDoc[] {
  const story = [
    `# ${title}`,
    "",
    `> ${premise}`,
    "",
    "## 一句话梗概",
    "",
    "在这里写下故事的一句话梗概。",
  ];
  const characters = ["# 角色设定", "", "## 主角", "", "- 姓名：", "- 性格：", "- 目标："];
  return [
    { id: randomUUID(), title: "故事大纲.md", kind: "story", content: text(story), updatedAt },
    {
      id: randomUUID(),
      title: "角色设定.md",
      kind: "character",
      content: text(characters),
      updatedAt,
    },
  ];
}

function text(lines: string[]): string {
  return `${lines.join("\n")}\n`;
}
