import type { PipelineKind, PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";
import { getProject } from "../../services/projects/projects.ts";
import { byOrder, isOnlyPlanned } from "../chapters.ts";
import { parseIntcn } from "./chineseNumbers.ts";

const CHAPTER_KINDS: PipelineKind[] = [
  "chapter-draft",
  "chapter-review",
  "episode-scenes",
  "scene-shots",
  "summary",
];
const NEXT_CHAPTER = ["下一章", "next"];
const CHAPTERS_LISTED = 8;
const NAMES_A_NUMBER = /^第?[0-9零〇一二两三四五六七八九十百千]+(?:[章集话卷季部]|$)/;

type Target = Pick<PipelineRequest, "targetId" | "overwrite"> | { error: string };

/** What a command asks for, or why it can't be told. */
export async function resolveTarget(
  projectId: string,
  kind: PipelineKind,
  argument: string,
): Promise<PipelineRequest | { error: string }> {
  const project = await getProject(projectId);
  if (!project) return { error: "绑定的作品不存在，请重新绑定项目。" };
  return requestFor(project, kind, argument);
}

export function requestFor(
  project: Project,
  kind: PipelineKind,
  argument: string,
): PipelineRequest | { error: string } {
  const target = findTarget(project, kind, firstWord(argument));
  if ("error" in target) return target;
  return {
    kind,
    projectId: project.id,
    ...target,
    ...(argument ? { instruction: argument } : {}),
  };
}

function firstWord(argument: string): string {
  return argument.split(/[\s，,]+/).find(Boolean) ?? "";
}

function findTarget(project: Project, kind: PipelineKind, word: string): Target {
  if (CHAPTER_KINDS.includes(kind)) return chapterTarget(chapterSequence(project), word);
  if (kind === "volume-outline") return volumeTarget(project.volumes.toSorted(byOrder), word);
  return {};
}

/** The chapters as commands count them: volumes as stored, the chapters of each by `order`. */
function chapterSequence(project: Project): Chapter[] {
  return project.volumes.flatMap(({ chapters }) => chapters.toSorted(byOrder));
}

function chapterTarget(chapters: Chapter[], word: string): Target {
  const chapter = findChapter(chapters, word);
  if (chapter) return { targetId: chapter.id, overwrite: true };
  const listed = chapters
    .slice(0, CHAPTERS_LISTED)
    .map(({ order, title }) => `第${order}章《${title}》`)
    .join("、");
  const more = chapters.length > CHAPTERS_LISTED ? "…" : "";
  return {
    error: `未定位到章节「${word || "（未指定）"}」。当前共 ${chapters.length} 章：${listed}${more}\n用法示例：/续写 第${chapters[0]?.order ?? 1}章`,
  };
}

function findChapter(chapters: Chapter[], word: string): Chapter | undefined {
  const named = chapters.find(({ title }) => title && title === word);
  if (named) return named;
  if (NEXT_CHAPTER.includes(word)) return chapters[chapters.findLastIndex(isWritten) + 1];
  return findByNumber(chapters, word);
}

/** Text typed by hand leaves the status as it was. */
function isWritten(chapter: Chapter): boolean {
  return chapter.content.trim() !== "" || !isOnlyPlanned(chapter);
}

/** The only one there is must be meant, unless the word names another one by its number. */
function findByNumber<T extends { order: number }>(items: T[], word: string): T | undefined {
  const number = parseIntcn(word);
  const numbered = items.find(({ order }) => order === number);
  return numbered ?? (items.length === 1 && !NAMES_A_NUMBER.test(word) ? items[0] : undefined);
}

function volumeTarget(volumes: Volume[], word: string): Target {
  const volume = volumes.find(({ title }) => title.includes(word)) ?? findByNumber(volumes, word);
  if (volume) {
    // A line in a chat may replace a plan, never a text.
    const isWritten = volume.chapters.some(({ content }) => content);
    return { targetId: volume.id, ...(isWritten ? {} : { overwrite: true }) };
  }
  const listed = volumes.map(({ order, title }) => `第${order}卷《${title}》`).join("、");
  const hint = volumes[0]
    ? `。用法示例：/卷提纲 ${volumes[0].title}`
    : "。请先执行 /outline 生成大纲";
  return {
    error: `未定位到卷「${word || "（未指定）"}」。当前共 ${volumes.length} 卷：${listed}${hint}`,
  };
}
