import { isSame } from "../../../../../shared/isSame.ts";
import type { Chapter, Project, Volume } from "../../../../../shared/types/project.ts";
import { flattenChapters, mapChapters } from "../../../stores/projects/volumes.ts";

/** An episode before and after it got its part; a new one was null. */
export interface EpisodeChange {
  was: Chapter | null;
  became: Chapter;
}

const chaptersById = (project: Project) =>
  new Map(flattenChapters(project).map(({ chapter }) => [chapter.id, chapter]));

export function changesBetween(before: Project, after: Project): EpisodeChange[] {
  const earlier = chaptersById(before);
  return flattenChapters(after)
    .map(({ chapter }) => ({ was: earlier.get(chapter.id) ?? null, became: chapter }))
    .filter(({ was, became }) => !isSame(was, became));
}

/** What was changed once more since stays. */
export function withoutChanges(volumes: readonly Volume[], changes: readonly EpisodeChange[]) {
  return mapChapters(volumes, (chapter) => {
    const change = changes.find(({ became }) => became.id === chapter.id);
    return change && isSame(change.became, chapter) ? change.was : chapter;
  });
}

/** Those of which nothing is left in the work as it is `now`. */
export function takenBackIn(now: Project, changes: readonly EpisodeChange[]): EpisodeChange[] {
  const chapters = chaptersById(now);
  return changes.filter(({ was, became }) => isSame(was, chapters.get(became.id) ?? null));
}

/** Later changes would bring back what these made, were they taken back, too: now they go back further. */
export function goBackFurther(
  later: readonly EpisodeChange[],
  changes: readonly EpisodeChange[],
): void {
  for (const change of later) {
    const earlier = changes.find(({ became }) => isSame(became, change.was));
    if (earlier) change.was = earlier.was;
  }
}
