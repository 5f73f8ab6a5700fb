import { api } from "../../api/bridge.ts";
import { flattenChapters } from "./volumes.ts";

/** The chapter's text as it is stored now; none of a chapter that has gone. */
export async function readChapterText(projectId: string, chapterId: string): Promise<string> {
  const project = await api.projects.get(projectId);
  const chapters = project ? flattenChapters(project) : [];
  return chapters.find(({ chapter }) => chapter.id === chapterId)?.chapter.content ?? "";
}
