import type { Chapter } from "../../../../shared/types/project.ts";
import { useProjects } from "./projects.ts";
import { mapChapters, volumeOfChapter } from "./volumes.ts";

export interface ChapterPlace {
  projectId: string;
  chapterId: string;
}

/** Changes the chapter as it is stored now; answers whether there was something to change. A failure reaches the caller. */
export async function editChapter(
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
