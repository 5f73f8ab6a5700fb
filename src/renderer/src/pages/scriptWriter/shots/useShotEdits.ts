import { messageOf } from "../../../../../shared/messageOf.ts";
import type { Shot } from "../../../../../shared/types/project.ts";
import { byWork, forgetEntry } from "../../../stores/projects/byWork.ts";
import type { ChapterPlace } from "../../../stores/projects/editChapter.ts";
import { changeKeptShots } from "../../../stores/projects/keptLists.ts";
import { saveBeforeLeaving } from "../../../stores/projects/leaving.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { mapChapters } from "../../../stores/projects/volumes.ts";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import {
  cellOf,
  cellsOf,
  editsBeyond,
  type SeenTexts,
  type ShotEdit,
  type ShotEdits,
  type ShotField,
  sortEdits,
  withCell,
  withEdits,
  withoutCell,
} from "./shotEdit.ts";

interface ChapterEdits extends ChapterPlace {
  /** Typed and not stored yet. */
  edits: ShotEdits;
  seen: SeenTexts;
  /** Not stored, for another text was stored there meanwhile: the creator chooses. */
  beside: ShotEdits;
  hasFailed: boolean;
}

type Typed = Omit<ChapterEdits, keyof ChapterPlace>;

const NOTHING: Typed = { edits: {}, seen: {}, beside: {}, hasFailed: false };

/** By chapter. What is typed outlives its cell, until it is stored. */
const useEdits = byWork<ChapterEdits>();
const { getState: state, setState } = useEdits;
const { toast } = useUi.getState();

export const typedEdits = saveTyped("shotEdits", useEdits, (all) => all, {
  projectId: "",
  chapterId: "",
  ...NOTHING,
});

const keyOf = ({ projectId, chapterId }: ChapterPlace) => `${projectId}/${chapterId}`;

const typedIn = (place: ChapterPlace): Typed => state()[keyOf(place)] ?? NOTHING;

export const useHasFailed = (place: ChapterPlace): boolean =>
  useEdits((all) => all[keyOf(place)]?.hasFailed ?? false);

export const useBeside = (place: ChapterPlace): ShotEdits =>
  useEdits((all) => all[keyOf(place)]?.beside ?? NOTHING.beside);

/** Of one shot: a key that is typed draws no other's row. */
export const useShotEdit = (place: ChapterPlace, shotId: string): ShotEdit | undefined =>
  useEdits((all) => all[keyOf(place)]?.edits[shotId]);

function changeTyped({ projectId, chapterId }: ChapterPlace, fields: Partial<Typed>): void {
  const place = { projectId, chapterId };
  const next = { ...typedIn(place), ...fields };
  const isEmpty = [next.edits, next.beside].every((edits) => Object.keys(edits).length === 0);
  if (isEmpty) forgetEntry(useEdits, keyOf(place));
  else setState({ [keyOf(place)]: { ...next, ...place } });
}

/** `stored` is what the shot has there, as the page shows it. */
export function editField(
  place: ChapterPlace,
  shotId: string,
  field: ShotField,
  text: string,
  stored: string,
): void {
  const { edits, seen } = typedIn(place);
  const isBegun = edits[shotId]?.[field] !== undefined;
  changeTyped(place, {
    edits: withCell(edits, shotId, field, text),
    ...(!isBegun && { seen: { ...seen, [cellOf(shotId, field)]: [stored] } }),
  });
}

/** The text beside a cell and the one in it change places. */
export function takeBeside(
  place: ChapterPlace,
  shotId: string,
  field: ShotField,
  stored: string,
): void {
  const { edits, beside } = typedIn(place);
  const text = beside[shotId]?.[field];
  if (text === undefined) return;
  const shown = edits[shotId]?.[field] ?? stored;
  editField(place, shotId, field, text, stored);
  const others = withoutCell(beside, shotId, field);
  changeTyped(place, { beside: shown ? withCell(others, shotId, field, shown) : others });
  void saveShotEdits(place);
}

export function dropBeside(place: ChapterPlace, shotId: string, field: ShotField): void {
  changeTyped(place, { beside: withoutCell(typedIn(place).beside, shotId, field) });
}

/** The edits on their way to the disk, by chapter. */
const sent = new Map<string, ShotEdits>();

/** Stores what was typed into a chapter's shots; a failure is told, and what was typed stays. */
export async function saveShotEdits(place: ChapterPlace): Promise<void> {
  const key = keyOf(place);
  const { edits, seen } = typedIn(place);
  if (Object.keys(edits).length === 0 || sent.get(key) === edits) return;
  sent.set(key, edits);
  // Whoever types on during the save has seen what it stores.
  const seenSoon = { ...seen };
  for (const { shotId, field, text } of cellsOf(edits)) {
    const cell = cellOf(shotId, field);
    if (seen[cell]) seenSoon[cell] = [...new Set([...seen[cell], text])];
  }
  changeTyped(place, { seen: seenSoon });
  const settle = (hasFailed: boolean) => {
    if (sent.get(key) === edits) sent.delete(key);
    const now = typedIn(place).edits;
    changeTyped(place, { edits: hasFailed ? now : editsBeyond(now, edits), hasFailed });
  };
  try {
    const { isWhole, beside } = await layOverShots(place, edits, seen);
    // Words for shots that a run has just made anew go to those that it took the place of.
    const shotIds = Object.keys(edits);
    const isKept =
      !isWhole && (await changeKeptShots(place, shotIds, (shots) => withEdits(shots, edits)));
    for (const { shotId, field, text } of cellsOf(beside)) putBeside(place, shotId, field, text);
    settle(false);
    if (isKept) toast("镜头刚换成新的，改动留在换下的那一份里", "info");
    else if (!isWhole) toast("改动所在的镜头已经不在了，没有写入", "error");
  } catch (error) {
    settle(true);
    toast(messageOf(error, "镜头写回失败"), "error");
  }
}

function putBeside(place: ChapterPlace, shotId: string, field: ShotField, text: string): void {
  const { beside } = typedIn(place);
  const texts = new Set([beside[shotId]?.[field], text].filter(Boolean));
  changeTyped(place, { beside: withCell(beside, shotId, field, [...texts].join("\n")) });
}

/**
 * Writes exactly these fields over the shots as they are stored now, and nothing where nothing changes.
 * Answers whether all the shots were there, and what stays beside texts that weren't `seen`; a failure
 * reaches the caller. `leaving` gets the shots before they are written over.
 */
export async function layOverShots(
  { projectId, chapterId }: ChapterPlace,
  edits: ShotEdits,
  seen: SeenTexts = {},
  leaving: (shots: readonly Shot[]) => void = () => {},
): Promise<{ isWhole: boolean; beside: ShotEdits }> {
  let isWhole = false;
  let beside: ShotEdits = {};
  await useProjects.getState().editProject(projectId, (project) => {
    let isChanged = false;
    isWhole = false;
    const volumes = mapChapters(project.volumes, (chapter) => {
      if (chapter.id !== chapterId) return chapter;
      const sorted = sortEdits(chapter.shots, edits, seen);
      beside = sorted.beside;
      leaving(chapter.shots);
      const shots = withEdits(chapter.shots, sorted.fitting);
      isWhole = Object.keys(edits).every((shotId) => shots.some(({ id }) => id === shotId));
      isChanged = shots.some((shot, index) => shot !== chapter.shots[index]);
      return { ...chapter, shots };
    });
    return isChanged ? { volumes } : null;
  });
  return { isWhole, beside };
}

// Leaving a cell saves it; a window that closes has its cell still open.
saveBeforeLeaving({
  flush: () => Promise.all(Object.values(state()).map(saveShotEdits)),
  hasFailed: () => false,
});
