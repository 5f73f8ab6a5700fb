import { create } from "zustand";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { onProjectRemoved, useProjects } from "../../stores/projects/projects.ts";
import { flattenChapters, mapChapters } from "../../stores/projects/volumes.ts";

/** What a run makes of a chapter in one piece, and another run anew. */
export type ListName = "scenes" | "shots";

type List = Chapter[ListName];

export interface ListPlace {
  projectId: string;
  chapterId: string;
  name: ListName;
}

const KEPT_AT_MOST = 5;

/** The lists that another one took the place of, the one to be offered first in front; until the program ends. */
const useReplaced = create<Record<string, readonly List[]>>(() => ({}));
const { getState: replaced, setState } = useReplaced;

const keyOf = ({ projectId, chapterId, name }: ListPlace) => `${projectId}/${chapterId}/${name}`;

export const useReplacedList = (place: ListPlace): List | undefined =>
  useReplaced((all) => all[keyOf(place)]?.[0]);

/** Whether nothing of a list is left in the one that stands there now. */
function isReplaced(before: List, now: List): boolean {
  const ids = new Set(now.map(({ id }) => id));
  return before.length > 0 && now.length > 0 && !before.some(({ id }) => ids.has(id));
}

function keepReplaced(before: Project, now: Project): void {
  const chapters = new Map(flattenChapters(now).map(({ chapter }) => [chapter.id, chapter]));
  for (const { chapter } of flattenChapters(before)) {
    for (const name of ["scenes", "shots"] as const) {
      const list = chapter[name];
      if (!isReplaced(list, chapters.get(chapter.id)?.[name] ?? [])) continue;
      const key = keyOf({ projectId: now.id, chapterId: chapter.id, name });
      setState({ [key]: [list, ...(replaced()[key] ?? [])].slice(0, KEPT_AT_MOST) });
    }
  }
}

// What was typed into a list while the run was under way is in the last copy before the new one.
useProjects.subscribe(({ details }, { details: earlier }) => {
  if (details === earlier) return;
  for (const [projectId, before] of Object.entries(earlier)) {
    const now = details[projectId];
    if (now && now !== before) keepReplaced(before, now);
  }
});

/** Puts the list back; the one that leaves is offered after all the others. A failure reaches the caller. */
export async function takeListBack(place: ListPlace): Promise<void> {
  const key = keyOf(place);
  const [wanted, ...others] = replaced()[key] ?? [];
  if (!wanted) return;
  const saved = await useProjects.getState().editProject(place.projectId, ({ volumes }) => ({
    volumes: mapChapters(volumes, (chapter) =>
      chapter.id === place.chapterId ? { ...chapter, [place.name]: wanted } : chapter,
    ),
  }));
  if (!saved) throw new Error("作品不存在或已被删除");
  const [leaving] = replaced()[key] ?? [];
  setState({ [key]: leaving && leaving !== wanted ? [...others, leaving] : others });
}

export function dropReplacedList(place: ListPlace): void {
  setState({ [keyOf(place)]: replaced()[keyOf(place)]?.slice(1) ?? [] });
}

onProjectRemoved((projectId) => {
  const others = Object.entries(replaced()).filter(([key]) => !key.startsWith(`${projectId}/`));
  setState(Object.fromEntries(others), true);
});
