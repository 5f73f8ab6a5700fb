import { PROJECT_MISSING } from "../../../../shared/projectMissing.ts";
import type { Chapter, Project, Shot } from "../../../../shared/types/project.ts";
import { keptByWork } from "../../stores/projects/keptByWork.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { flattenChapters, mapChapters } from "../../stores/projects/volumes.ts";

/** What a run makes of a chapter in one piece, and the next run anew. */
export type ListName = "scenes" | "shots";

export interface ListPlace {
  projectId: string;
  chapterId: string;
  name: ListName;
}

/** A list that another one took the place of, under its name. */
type Replaced = Partial<Pick<Chapter, ListName>>;

const KEPT_AT_MOST = 5;

/** By place, the one to be offered first in front. */
const useReplaced = keptByWork<readonly Replaced[]>();
const { getState: replaced, setState } = useReplaced;

const keyOf = ({ projectId, chapterId, name }: ListPlace) => `${projectId}/${chapterId}/${name}`;

const keptAt = (place: ListPlace) => replaced()[keyOf(place)] ?? [];

/** How long the list is that can be taken back; 0 without one. */
export const useReplacedLength = (place: ListPlace): number =>
  useReplaced((all) => all[keyOf(place)]?.[0]?.[place.name]?.length ?? 0);

interface Item {
  id: string;
}

/** Whether nothing of a list is left in the one that stands there now. */
function isReplaced(before: readonly Item[], now: readonly Item[]): boolean {
  const ids = new Set(now.map(({ id }) => id));
  return before.length > 0 && now.length > 0 && !before.some(({ id }) => ids.has(id));
}

function keep(place: ListPlace, list: Replaced): void {
  setState({ [keyOf(place)]: [list, ...keptAt(place)].slice(0, KEPT_AT_MOST) });
}

function keepReplaced(before: Project, { id: projectId, volumes }: Project): void {
  const chapters = new Map(volumes.flatMap((each) => each.chapters.map((it) => [it.id, it])));
  for (const { chapter } of flattenChapters(before)) {
    const { id: chapterId, scenes, shots } = chapter;
    const now = chapters.get(chapterId) ?? chapter;
    if (isReplaced(scenes, now.scenes)) keep({ projectId, chapterId, name: "scenes" }, { scenes });
    if (isReplaced(shots, now.shots)) keep({ projectId, chapterId, name: "shots" }, { shots });
  }
}

// The last copy before the new list also has what was typed while the run was under way.
useProjects.subscribe(({ details }, { details: earlier }) => {
  if (details === earlier) return;
  for (const [projectId, before] of Object.entries(earlier)) {
    const now = details[projectId];
    if (now && now !== before) keepReplaced(before, now);
  }
});

/** Puts the list back; the one that leaves is offered after all the others. A failure reaches the caller. */
export async function takeListBack(place: ListPlace): Promise<void> {
  const [wanted, ...others] = keptAt(place);
  if (!wanted) return;
  const saved = await useProjects.getState().editProject(place.projectId, ({ volumes }) => ({
    volumes: mapChapters(volumes, (chapter) =>
      chapter.id === place.chapterId ? { ...chapter, ...wanted } : chapter,
    ),
  }));
  if (!saved) throw new Error(PROJECT_MISSING);
  const leaving = keptAt(place).slice(0, 1);
  setState({ [keyOf(place)]: [...others, ...leaving.filter((list) => list !== wanted)] });
}

export function dropReplacedList(place: ListPlace): void {
  setState({ [keyOf(place)]: keptAt(place).slice(1) });
}

/** Changes a shot that has been replaced; answers whether it is still kept. */
export function changeReplacedShots(
  place: Omit<ListPlace, "name">,
  shotIds: readonly string[],
  change: (shots: readonly Shot[]) => Shot[],
): boolean {
  const shotsPlace = { ...place, name: "shots" } as const;
  const lists = keptAt(shotsPlace);
  const list = lists.find(({ shots }) => shots?.some(({ id }) => shotIds.includes(id)));
  if (!list?.shots) return false;
  const changed = { shots: change(list.shots) };
  setState({ [keyOf(shotsPlace)]: lists.map((each) => (each === list ? changed : each)) });
  return true;
}
