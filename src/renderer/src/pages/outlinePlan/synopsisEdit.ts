import { create } from "zustand";
import type { Chapter } from "../../../../shared/types/project.ts";
import { editVolumes } from "../../stores/projects/editVolumes.ts";
import { onProjectRemoved } from "../../stores/projects/projects.ts";
import { mapChapters, nameOf, volumeOfChapter } from "../../stores/projects/volumes.ts";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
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

export const keptSynopsis = keepTyped("synopsis", useSynopsisEdit, ({ edit }) =>
  isChanged(edit) ? { edit } : {},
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

/** Ends the edit; changed text is saved first. False when it couldn't be: then it stays open. */
export async function settleSynopsis(): Promise<boolean> {
  if (isChanged(state().edit)) return saveSynopsis();
  dropSynopsis();
  return true;
}

export async function saveSynopsis(): Promise<boolean> {
  const { edit, isSaving } = state();
  if (!edit || isSaving) return false;
  const { projectId, chapterId, text } = edit;
  setState({ isSaving: true });
  const isSaved = await storeSynopsis(projectId, chapterId, text.trim());
  setState({ isSaving: false });
  useUi.getState().toast(isSaved ? "梗概已保存" : "保存失败", isSaved ? "success" : "error");
  const { edit: now } = state();
  if (!isSaved || now?.chapterId !== chapterId) return isSaved;
  // Words typed during the save stay open.
  const isDone = now.text === text;
  setState({ edit: isDone ? null : { ...now, stored: text } });
  return isDone;
}

/** Whether it is stored: not in a chapter that has gone. */
async function storeSynopsis(
  projectId: string,
  chapterId: string,
  synopsis: string,
): Promise<boolean> {
  const saved = await editVolumes(projectId, (volumes) => {
    if (!volumeOfChapter(volumes, chapterId)) return null;
    return mapChapters(volumes, (chapter) =>
      chapter.id === chapterId ? { ...chapter, synopsis } : chapter,
    );
  });
  return saved !== null;
}
