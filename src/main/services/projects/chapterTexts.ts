import { newChapter } from "../../../shared/newChapter.ts";
import type {
  Chapter,
  Project,
  PutText,
  StoredText,
  TypedText,
} from "../../../shared/types/project.ts";
import { withKeptBack, withoutKept, withPut, withTyped } from "./keptTexts.ts";
import { changeProject, withChapter } from "./projects.ts";

/** Stores what stands in the editor. A chapter taken out of the project meanwhile comes back with it. */
export function saveText(projectId: string, typed: TypedText): Promise<StoredText> {
  return changeText(projectId, typed.chapterId, (chapter) => withTyped(chapter, typed), typed);
}

/** Puts a text in the place of the present one, which can always be taken back. */
export async function putText(projectId: string, put: PutText): Promise<string | null> {
  let replaced = "";
  const { keptTexts } = await changeText(projectId, put.chapterId, (chapter) => {
    replaced = chapter.content;
    return withPut(chapter, put);
  });
  return keptTexts.find(({ text }) => text === replaced)?.id ?? null;
}

export function takeKeptText(
  projectId: string,
  chapterId: string,
  keptId: string,
): Promise<StoredText> {
  return changeText(projectId, chapterId, (chapter) => withKeptBack(chapter, keptId));
}

export function dropKeptText(
  projectId: string,
  chapterId: string,
  keptId: string,
): Promise<StoredText> {
  return changeText(projectId, chapterId, (chapter) => withoutKept(chapter, keptId));
}

async function changeText(
  projectId: string,
  chapterId: string,
  change: (chapter: Chapter) => Chapter,
  home?: TypedText,
): Promise<StoredText> {
  const changed = await changeProject(projectId, (project) =>
    withChapter(
      home && !findChapter(project, chapterId) ? withChapterBack(project, home) : project,
      chapterId,
      change,
    ),
  );
  const { content = "", wordCount = 0, keptTexts = [] } = findChapter(changed, chapterId) ?? {};
  return { content, wordCount, keptTexts, updatedAt: changed.updatedAt };
}

function findChapter({ volumes }: Project, chapterId: string): Chapter | undefined {
  return volumes.flatMap(({ chapters }) => chapters).find(({ id }) => id === chapterId);
}

/** At the end of the volume where it was, or of the last one when that has gone too. */
function withChapterBack(project: Project, { chapterId, volumeId, title }: TypedText): Project {
  const home = project.volumes.find(({ id }) => id === volumeId) ?? project.volumes.at(-1);
  const volumes = project.volumes.map((volume) => {
    if (volume !== home) return volume;
    const chapter = newChapter({ id: chapterId, title, order: volume.chapters.length + 1 });
    return { ...volume, chapters: [...volume.chapters, chapter] };
  });
  return { ...project, volumes };
}
