import { isOnlyPlanned } from "../../../../shared/chapterState.ts";
import type { Chapter } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { putIntoChapter } from "../../stores/projects/putIntoChapter.ts";

/**
 * Stores a script that the creator typed or loaded. `isBehind`: another text was stored since he began,
 * which then stays with the chapter like every text that a made one replaces. A failure reaches the
 * caller. What a model made goes through `putIntoChapter`.
 */
export async function saveScript(
  projectId: string,
  chapter: Chapter,
  text: string,
  isBehind: boolean,
): Promise<void> {
  if (isBehind) {
    await putIntoChapter(projectId, { chapterId: chapter.id, text, isDraft: true }, false);
    return;
  }
  const status = isOnlyPlanned(chapter) ? { status: "drafted" as const } : {};
  const project = await api.projects.updateChapter(projectId, chapter.id, {
    content: text,
    ...status,
  });
  useProjects.getState().keepDetail(project);
}
