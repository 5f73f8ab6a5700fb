import type { Chapter, Project, Volume } from "../../shared/types/project.ts";
import { chaptersInReadingOrder } from "../../shared/work/chapterNumbers.ts";
import { withChapter } from "../../shared/work/chapterTexts.ts";
import { BusinessException } from "./errors.ts";
import { locateChapter } from "./records.ts";

/** Up to `count` earlier chapters that say something, nearest first. */
export function previousChapters(project: Project, chapter: Chapter, count = 3): Chapter[] {
  const sequence = chaptersInReadingOrder(project);
  const position = sequence.findIndex(({ id }) => id === chapter.id);
  return sequence
    .slice(0, Math.max(position, 0))
    .reverse()
    .filter(({ summary, content }) => summary || content)
    .slice(0, count);
}

export function requireChapter(
  project: Project,
  targetId: string | undefined,
): { volume: Volume; chapter: Chapter } {
  if (!targetId) {
    throw new BusinessException("缺少 targetId（目标章节），请从工坊中选择章节后执行。");
  }
  const target = locateChapter(project, targetId);
  if (!target) {
    throw new BusinessException(`目标章节不存在（targetId=${targetId}），请刷新后重试。`);
  }
  return target;
}

/** A change of one chapter of the fresh project, found by its id wherever it stands now. */
export function changeChapter(
  fresh: Project,
  chapterId: string,
  patchOf: (chapter: Chapter) => Partial<Chapter>,
): { volumes: Volume[] } {
  requireChapter(fresh, chapterId);
  const { volumes } = withChapter(fresh, chapterId, (chapter) => ({
    ...chapter,
    ...patchOf(chapter),
  }));
  return { volumes };
}
