/*
 * Turns a command's words into a request for the pipeline, or into an error that tells the user
 * what could have been named. The kind of run decides whether a work, a volume or a chapter is
 * sought. Titles are tried before numbers, and the only chapter or volume there is comes last as a
 * fallback. Nothing is stored or started here.
 */
import { RUN_TARGETS, type RunTarget } from "../../../shared/runTargets.ts";
import type { PipelineKind, PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, ProjectTarget, Volume } from "../../../shared/types/project.ts";
import { byOrder } from "../../../shared/work/chapterNumbers.ts";
import { isWritten } from "../../../shared/work/chapterState.ts";
import { missingChapters } from "../../../shared/work/volumePlan.ts";
import { getProject } from "../../services/projects/projects.ts";
import { bareWord, findByNumber, findByTitle, firstWord, onlyOne } from "./targetWords.ts";

const NEXT_CHAPTER = ["下一章", "下一话", "下一集", "next"];
const CHAPTERS_LISTED = 8;

type Target = Pick<PipelineRequest, "targetId" | "overwrite"> | { error: string };

/** What a command asks for, or why it can't be told. */
export async function resolveTarget(
  projectId: string,
  kind: PipelineKind,
  argument: string,
): Promise<PipelineRequest | { error: string }> {
  const project = await getProject(projectId);
  if (!project) return { error: "这个会话的作品已被删除。" };
  return requestFor(project, kind, argument);
}

export function requestFor(
  project: Project,
  kind: PipelineKind,
  argument: string,
): PipelineRequest | { error: string } {
  const target = FIND_TARGET[RUN_TARGETS[kind]](project, argument);
  if ("error" in target) return target;
  // The whole argument goes along as the instruction, including the part that named the target; an
  // empty one is left out.
  return {
    kind,
    projectId: project.id,
    ...target,
    // Whoever sends a command again after a failure wants what is missing.
    resume: true,
    ...(argument ? { instruction: argument } : {}),
  };
}

const FIND_TARGET: Record<RunTarget, (project: Project, argument: string) => Target> = {
  work: () => ({}),
  // Volumes are sorted here, so the first in the list is the first by `order`. `toSorted` copies
  // and leaves the project as it was.
  volume: ({ volumes, target }, argument) =>
    volumeTarget(volumes.toSorted(byOrder), argument, target),
  chapter: (project, argument) => chapterTarget(chapterSequence(project), argument),
};

/** The chapters as commands count them: volumes as stored, the chapters of each by `order`. */
function chapterSequence(project: Project): Chapter[] {
  return project.volumes.flatMap(({ chapters }) => chapters.toSorted(byOrder));
}

function chapterTarget(chapters: Chapter[], argument: string): Target {
  const chapter = findChapter(chapters, argument);
  // A chapter is always marked for overwriting, written or not.
  if (chapter) return { targetId: chapter.id, overwrite: true };
  // With nine chapters the message still counts nine, but lists eight and ends in "…".
  const listed = chapters
    .slice(0, CHAPTERS_LISTED)
    .map(({ order, title }) => `第${order}章《${title}》`)
    .join("、");
  const more = chapters.length > CHAPTERS_LISTED ? "…" : "";
  // An empty project has no first chapter to take the example from, so it falls back to 1.
  return {
    error: `未定位到章节「${firstWord(argument) || "（未指定）"}」。当前共 ${chapters.length} 章：${listed}${more}\n用法示例：/续写 第${chapters[0]?.order ?? 1}章`,
  };
}

function findChapter(chapters: Chapter[], argument: string): Chapter | undefined {
  // Comes before the number, since a title may contain one itself.
  const named = findByTitle(chapters, argument, "章集话");
  if (named) return named;
  const word = bareWord(argument);
  // Counts from the last written chapter, not the first gap: written, idea, written, idea gives
  // index 2 + 1, the fourth. With none written, -1 + 1 is the first chapter. After the last there
  // is nothing, and the return keeps a lone finished chapter from being taken instead.
  if (NEXT_CHAPTER.includes(word)) return chapters[chapters.findLastIndex(isWritten) + 1];
  return findByNumber(chapters, argument, "章集话") ?? onlyOne(chapters, word);
}

function volumeTarget(volumes: Volume[], argument: string, target: ProjectTarget): Target {
  const volume = findVolume(volumes, argument);
  if (volume) {
    // Overwriting is asked for only when the volume lacks no chapters; otherwise the request goes
    // without it, and `resume` asks for what is missing.
    return {
      targetId: volume.id,
      ...(missingChapters(volume, target) === 0 && { overwrite: true }),
    };
  }
  const listed = volumes.map(({ order, title }) => `第${order}卷《${title}》`).join("、");
  // Without volumes there is no title to show as an example, so the hint names the command that
  // makes an outline.
  const hint = volumes[0]
    ? `。用法示例：/卷提纲 ${volumes[0].title}`
    : "。请先执行 /outline 生成大纲";
  return {
    error: `未定位到卷「${firstWord(argument) || "（未指定）"}」。当前共 ${volumes.length} 卷：${listed}${hint}`,
  };
}

function findVolume(volumes: Volume[], argument: string): Volume | undefined {
  const word = bareWord(argument);
  // The order matters: a full title match comes before a part of a title, and both before a
  // number. An empty word is part of every title, so a command without an argument gets the first
  // volume by `order`.
  return (
    findByTitle(volumes, argument, "卷季部") ??
    volumes.find(({ title }) => title.includes(word)) ??
    findByNumber(volumes, argument, "卷季部") ??
    onlyOne(volumes, word)
  );
}
