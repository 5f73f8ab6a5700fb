import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { hasPlan } from "../../../../shared/work/chapterState.ts";
import { chapterStats } from "../../stores/projects/chapterStats.ts";
import { filmProps } from "../../stores/projects/filmProps.ts";
import { flattenChapters } from "../../stores/projects/volumes.ts";

export interface ComicCounts {
  chapters: number;
  /** Chapters that have text. */
  withContent: number;
  characters: number;
  scenes: number;
  shots: number;
  props: number;
}

export function countComicData(project: Project): ComicCounts {
  const { chapters, scenes, shots } = chapterStats(project);
  const written = project.volumes
    .flatMap((volume) => volume.chapters)
    .filter(({ content, wordCount }) => content?.trim() || wordCount > 0);
  return {
    chapters,
    withContent: written.length,
    characters: project.characters.length,
    scenes,
    shots,
    props: filmProps(project.worldbook).length,
  };
}

export type ComicStepId = "script" | "assets" | "shots" | "video";

export interface ComicStep {
  id: ComicStepId;
  label: string;
  desc: string;
  /** How far it is, in numbers. */
  detail: string;
  /** Only the first unfinished step is active; a later one may be done before it. */
  state: "done" | "active" | "pending";
  percent: number;
}

const PERCENT: Record<ComicStep["state"], number> = { done: 100, active: 40, pending: 0 };

export function deriveComicSteps(counts: ComicCounts, videoDone: number): ComicStep[] {
  const { chapters, withContent, characters, scenes, shots, props } = counts;
  const steps = [
    {
      id: "script",
      label: "剧本",
      desc: "上传 / 解析剧本",
      detail: `${withContent}/${chapters} 集已有剧本`,
      isDone: withContent > 0,
    },
    {
      id: "assets",
      label: "设定",
      desc: "角色 / 场景 / 道具",
      detail: `角色 ${characters} · 场景 ${scenes} · 道具 ${props}`,
      isDone: characters > 0 && scenes > 0,
    },
    {
      id: "shots",
      label: "分镜",
      desc: "按集拆镜头",
      detail: `${shots} 个镜头`,
      isDone: shots > 0,
    },
    {
      id: "video",
      label: "视频",
      desc: "豆包 / 网关生成",
      detail: `${videoDone} 条成片`,
      isDone: videoDone > 0,
    },
  ] as const;
  const active = steps.find(({ isDone }) => !isDone);
  return steps.map((step) => {
    const { isDone, ...texts } = step;
    const state = isDone ? "done" : step === active ? "active" : "pending";
    return { ...texts, state, percent: PERCENT[state] };
  });
}

interface NextStep {
  id: ComicStepId;
  /** What is to be done there. */
  hint: ComicStepId | "planned" | "scenes" | "done";
  /** An episode that only needs to be written. */
  planned?: Chapter;
}

export function nextStepOf(project: Project, steps: readonly ComicStep[]): NextStep {
  const active = steps.find(({ state }) => state === "active")?.id;
  if (!active) return { id: "video", hint: "done" };
  // The asset library only shows the scenes of the script.
  if (active === "assets" && project.characters.length > 0) return { id: "script", hint: "scenes" };
  const chapters = active === "script" ? flattenChapters(project) : [];
  const planned = chapters.find(({ chapter }) => hasPlan(chapter))?.chapter;
  return { id: active, hint: planned ? "planned" : active, planned };
}

/** The work's own tasks first, then those of others; each in the given order. */
export function pickRecentTasks(
  tasks: readonly DoubaoVideoTask[],
  projectId: string,
  n = 3,
): DoubaoVideoTask[] {
  const isOwn = (task: DoubaoVideoTask) => task.projectId === projectId;
  return [...tasks.filter(isOwn), ...tasks.filter((task) => !isOwn(task))].slice(0, n);
}
