import { create } from "zustand";
import type { Chapter } from "../../../../shared/types/project.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { editVolumes } from "../../stores/projects/editVolumes.ts";
import { onProjectRemoved } from "../../stores/projects/projects.ts";
import { mapChapters, nameOf, volumeOfChapter } from "../../stores/projects/volumes.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import { useUi } from "../../stores/ui/ui.ts";

interface SynopsisEdit {
  projectId: string;
  chapterId: string;
  /** What the chapter was called: it may be gone by the time of the save. */
  chapterName: string;
  text: string;
  /** As it is stored. */
  stored: string;
}

/** The one synopsis that is being written. It outlives the page. */
export const useSynopsisEdit = create<{ edit: SynopsisEdit | null; isSaving: boolean }>(() => ({
  edit: null,
  isSaving: false,
}));

const { getState: state, setState } = useSynopsisEdit;

const isChanged = (edit: SynopsisEdit | null) =>
  edit !== null && edit.text.trim() !== edit.stored.trim();

export const typedSynopsis = saveTyped(
  "synopsis",
  useSynopsisEdit,
  ({ edit }) => (isChanged(edit) ? { edit } : {}),
  { edit: { projectId: "", chapterId: "", chapterName: "", text: "", stored: "" } },
);

onProjectRemoved((projectId) => {
  if (state().edit?.projectId === projectId) dropSynopsis();
});

export async function editSynopsis(projectId: string, chapter: Chapter): Promise<void> {
  if (!(await settleSynopsis())) return;
  const { id: chapterId, synopsis } = chapter;
  const chapterName = nameOf(chapter);
  setState({ edit: { projectId, chapterId, chapterName, text: synopsis, stored: synopsis } });
}

export function typeSynopsis(text: string): void {
  const { edit } = state();
  if (edit) setState({ edit: { ...edit, text } });
}

export function dropSynopsis(): void {
  setState({ edit: null });
}

/**
 * Ends the edit; changed text is saved first, unless another was stored in its place meanwhile. False when
 * it isn't saved: then it stays open.
 */
export async function settleSynopsis(): Promise<boolean> {
  if (isChanged(state().edit)) return save(false);
  dropSynopsis();
  return true;
}

/** For the button beside the text: whoever presses it sees what stands there by now. */
export const saveSynopsis = () => save(true);

async function save(mayReplace: boolean): Promise<boolean> {
  const { edit, isSaving } = state();
  if (!edit || isSaving) return false;
  const { chapterId, text } = edit;
  setState({ isSaving: true });
  const failure = await storeSynopsis(edit, mayReplace);
  setState({ isSaving: false });
  useUi.getState().toast(failure ?? "梗概已保存", failure ? "error" : "success");
  const { edit: now } = state();
  if (failure || now?.chapterId !== chapterId) return !failure;
  // Words typed during the save stay open.
  const isDone = now.text === text;
  setState({ edit: isDone ? null : { ...now, stored: text } });
  return isDone;
}

/** Answers why it isn't stored; null when it is. */
async function storeSynopsis(edit: SynopsisEdit, mayReplace: boolean): Promise<string | null> {
  const { projectId, chapterId, chapterName, stored } = edit;
  let failure = "保存失败";
  const saved = await editVolumes(projectId, (volumes) => {
    const chapters = volumeOfChapter(volumes, chapterId)?.chapters;
    const chapter = chapters?.find(({ id }) => id === chapterId);
    if (!chapter) return null;
    const synopsis = edit.text.trim();
    if (!mayReplace && ![stored.trim(), synopsis].includes(chapter.synopsis.trim())) {
      failure = `「${chapterName}」的梗概在别处更新过，请先在「${PAGE_LABEL.outlinePlan}」选定留哪一份`;
      return null;
    }
    return mapChapters(volumes, (each) => (each === chapter ? { ...each, synopsis } : each));
  });
  return saved ? null : failure;
}
