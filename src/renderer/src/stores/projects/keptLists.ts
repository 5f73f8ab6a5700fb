import { withListsBack, withoutLists } from "../../../../shared/keptLists.ts";
import type { Chapter, Shot } from "../../../../shared/types/project.ts";
import { useProjects } from "./projects.ts";
import { mapChapters, volumeOfChapter } from "./volumes.ts";

export interface ChapterPlace {
  projectId: string;
  chapterId: string;
}

/** A failure reaches the caller, as with the next one. */
export async function takeListsBack(place: ChapterPlace, keptId: string): Promise<void> {
  const isBack = await editChapter(place, (chapter) => withListsBack(chapter, keptId));
  if (!isBack) throw new Error("换下的那一份已经不在了。");
}

export async function dropKeptLists(place: ChapterPlace, keptId: string): Promise<void> {
  await editChapter(place, (chapter) => withoutLists(chapter, keptId));
}

/** Changes shots that others took the place of; answers whether they are still kept. */
export function changeKeptShots(
  place: ChapterPlace,
  shotIds: readonly string[],
  change: (shots: readonly Shot[]) => Shot[],
): Promise<boolean> {
  return editChapter(place, (chapter) => {
    const { keptLists = [] } = chapter;
    const at = keptLists.findIndex(({ shots }) => shots.some(({ id }) => shotIds.includes(id)));
    const lists = keptLists[at];
    if (!lists) return null;
    const changed = { ...lists, shots: change(lists.shots) };
    return { ...chapter, keptLists: keptLists.with(at, changed) };
  });
}

/** Changes the chapter as it is stored now; answers whether there was something to change. */
async function editChapter(
  { projectId, chapterId }: ChapterPlace,
  change: (chapter: Chapter) => Chapter | null,
): Promise<boolean> {
  const saved = await useProjects.getState().editProject(projectId, ({ volumes }) => {
    const chapter = volumeOfChapter(volumes, chapterId)?.chapters.find(
      ({ id }) => id === chapterId,
    );
    const changed = chapter && change(chapter);
    return changed
      ? { volumes: mapChapters(volumes, (each) => (each === chapter ? changed : each)) }
      : null;
  });
  return saved !== null;
}
