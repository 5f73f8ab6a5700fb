import { messageOf } from "../../../../../shared/messageOf.ts";
import { forgetKept, keptByWork } from "../../../stores/projects/keptByWork.ts";
import { type ChapterPlace, changeKeptShots } from "../../../stores/projects/keptLists.ts";
import { saveBeforeLeaving } from "../../../stores/projects/leaving.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { mapChapters } from "../../../stores/projects/volumes.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { editsBeyond, type ShotEdits, type ShotField, withEdits } from "./shotEdit.ts";

interface ChapterEdits extends ChapterPlace {
  /** Typed and not stored yet. */
  edits: ShotEdits;
  hasFailed: boolean;
}

/** By chapter. What is typed outlives its cell, until it is stored. */
const useEdits = keptByWork<ChapterEdits>();
const { getState: state, setState } = useEdits;
const { toast } = useUi.getState();

export const keptEdits = keepTyped("shotEdits", useEdits, (all) => all);

const NO_EDITS: ShotEdits = {};
const keyOf = ({ projectId, chapterId }: ChapterPlace) => `${projectId}/${chapterId}`;

export function useShotEdits(place: ChapterPlace): Pick<ChapterEdits, "edits" | "hasFailed"> {
  return useEdits((all) => all[keyOf(place)]) ?? { edits: NO_EDITS, hasFailed: false };
}

function keep(place: ChapterPlace, edits: ShotEdits, hasFailed: boolean): void {
  const key = keyOf(place);
  if (Object.keys(edits).length === 0) forgetKept(useEdits, key);
  else setState({ [key]: { ...place, edits, hasFailed } });
}

export function editField(
  place: ChapterPlace,
  shotId: string,
  field: ShotField,
  text: string,
): void {
  const { edits, hasFailed } = state()[keyOf(place)] ?? { edits: NO_EDITS, hasFailed: false };
  keep(place, { ...edits, [shotId]: { ...edits[shotId], [field]: text } }, hasFailed);
}

/** The edits on their way to the disk, by chapter. */
const sent = new Map<string, ShotEdits>();

/** Stores what was typed into a chapter's shots; a failure is told, and what was typed stays. */
export async function saveShotEdits(place: ChapterPlace): Promise<void> {
  const key = keyOf(place);
  const edits = state()[key]?.edits;
  if (!edits || sent.get(key) === edits) return;
  sent.set(key, edits);
  const settle = (hasFailed: boolean) => {
    if (sent.get(key) === edits) sent.delete(key);
    const now = state()[key]?.edits ?? NO_EDITS;
    keep(place, hasFailed ? now : editsBeyond(now, edits), hasFailed);
  };
  try {
    const isWhole = await layOverShots(place, edits);
    // Words for shots that a run has just made anew go to those that it took the place of.
    const shotIds = Object.keys(edits);
    const isKept =
      !isWhole && (await changeKeptShots(place, shotIds, (shots) => withEdits(shots, edits)));
    settle(false);
    if (isKept) toast("镜头刚换成新的，改动留在换下的那一份里", "info");
    else if (!isWhole) toast("改动所在的镜头已经不在了，没有写入", "error");
  } catch (error) {
    settle(true);
    toast(messageOf(error, "镜头写回失败"), "error");
  }
}

/**
 * Writes exactly these fields over the shots as they are stored now, and nothing where nothing changes.
 * Answers whether all the shots were there; a failure reaches the caller.
 */
export async function layOverShots(
  { projectId, chapterId }: ChapterPlace,
  edits: ShotEdits,
): Promise<boolean> {
  let isWhole = false;
  await useProjects.getState().editProject(projectId, (project) => {
    let isChanged = false;
    isWhole = false;
    const volumes = mapChapters(project.volumes, (chapter) => {
      if (chapter.id !== chapterId) return chapter;
      const shots = withEdits(chapter.shots, edits);
      isWhole = Object.keys(edits).every((shotId) => shots.some(({ id }) => id === shotId));
      isChanged = shots.some((shot, index) => shot !== chapter.shots[index]);
      return { ...chapter, shots };
    });
    return isChanged ? { volumes } : null;
  });
  return isWhole;
}

// Leaving a cell saves it; a window that closes has its cell still open.
saveBeforeLeaving({
  flush: () => Promise.all(Object.values(state()).map(saveShotEdits)),
  hasFailed: () => false,
});
