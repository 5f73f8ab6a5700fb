import type { Project, PutText } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useProjects } from "./projects.ts";

/** The way back to the text that a made one took the place of. */
export interface ReplacedText {
  projectId: string;
  chapterId: string;
  keptId: string;
}

/**
 * Puts a made text in the place of the one that the chapter holds at that moment, which stays with the
 * chapter like every replaced text. Answers once the new one is stored, with the way back, or null when
 * the chapter was empty. A failure reaches the caller: then nothing has changed. `brokenOff`: what a model
 * made of the text, if it didn't come to its end.
 */
export async function putIntoChapter(
  projectId: string,
  put: Omit<PutText, "brokenOff">,
  brokenOff: string | false,
): Promise<ReplacedText | null> {
  const keptId = await api.projects.putText(projectId, brokenOff ? { ...put, brokenOff } : put);
  await useProjects.getState().loadDetail(projectId, true);
  return keptId === null ? null : { projectId, chapterId: put.chapterId, keptId };
}

/** Whether the replaced text is still with its chapter, as far as the page knows the work. */
export function isKept(
  details: Readonly<Record<string, Project>>,
  { projectId, chapterId, keptId }: ReplacedText,
): boolean {
  const chapters = details[projectId]?.volumes.flatMap((volume) => volume.chapters);
  const chapter = chapters?.find(({ id }) => id === chapterId);
  return chapter?.keptTexts?.some(({ id }) => id === keptId) ?? false;
}

/** Puts the replaced text back; the one that leaves is kept in its turn. A failure reaches the caller. */
export async function takeBackText({ projectId, chapterId, keptId }: ReplacedText): Promise<void> {
  await api.projects.takeKeptText(projectId, chapterId, keptId);
  await useProjects.getState().loadDetail(projectId, true);
}
