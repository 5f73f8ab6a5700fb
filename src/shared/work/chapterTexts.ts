import type { Chapter, Project, PutText, StoredText, TypedText } from "../types/project.ts";
import { nextNumber, titleAt } from "./chapterNumbers.ts";
import { withKeptBack, withoutKept, withPut, withTyped } from "./keptTexts.ts";
import { newChapter } from "./newChapter.ts";

/** Stores what `change` makes of the project's newest state, and answers it. */
type ChangeProject = (id: string, change: (project: Project) => Project) => Promise<Project>;

/** What the bridge offers for a chapter's text, over the store that keeps the projects. */
export function chapterTexts(changeProject: ChangeProject) {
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
    const { title, content, wordCount, keptTexts, textId, summary, review } =
      findChapter(changed, chapterId) ?? newChapter({ id: chapterId, title: "", order: 0 });
    const text = { content, wordCount, keptTexts: keptTexts ?? [], textId, summary, review };
    // Typing changes no title; the page may have a newer one.
    return { ...text, ...(!home && { title }), updatedAt: changed.updatedAt };
  }

  return {
    /** Stores what stands in the editor. A chapter taken out of the project meanwhile comes back with it. */
    saveText: (projectId: string, typed: TypedText): Promise<StoredText> =>
      changeText(projectId, typed.chapterId, (chapter) => withTyped(chapter, typed), typed),

    /** Puts a text in the place of the present one, which can always be taken back. */
    async putText(projectId: string, put: PutText): Promise<string | null> {
      let replaced = "";
      const { keptTexts } = await changeText(projectId, put.chapterId, (chapter) => {
        replaced = chapter.content;
        return withPut(chapter, put);
      });
      return keptTexts.find(({ text }) => text === replaced)?.id ?? null;
    },

    takeKeptText: (projectId: string, chapterId: string, keptId: string): Promise<StoredText> =>
      changeText(projectId, chapterId, (chapter) => withKeptBack(chapter, keptId)),

    dropKeptText: (projectId: string, chapterId: string, keptId: string): Promise<StoredText> =>
      changeText(projectId, chapterId, (chapter) => withoutKept(chapter, keptId)),
  };
}

/** The project with one chapter changed, wherever it stands. */
export function withChapter(
  project: Project,
  chapterId: string,
  change: (chapter: Chapter) => Chapter,
): Project {
  let found = false;
  const volumes = project.volumes.map((volume) => ({
    ...volume,
    chapters: volume.chapters.map((chapter) => {
      if (chapter.id !== chapterId) return chapter;
      found = true;
      return change(chapter);
    }),
  }));
  if (!found) throw new Error("章节不存在");
  return { ...project, volumes };
}

function findChapter({ volumes }: Project, chapterId: string): Chapter | undefined {
  return volumes.flatMap(({ chapters }) => chapters).find(({ id }) => id === chapterId);
}

/** At the end of the volume where it was, or of the last one when that has gone too. */
function withChapterBack(project: Project, { chapterId, volumeId, title }: TypedText): Project {
  const home = project.volumes.find(({ id }) => id === volumeId) ?? project.volumes.at(-1);
  const volumes = project.volumes.map((volume) => {
    if (volume !== home) return volume;
    const order = nextNumber(volume);
    const chapter = newChapter({ id: chapterId, title: titleAt(title, order), order });
    return { ...volume, chapters: [...volume.chapters, chapter] };
  });
  return { ...project, volumes };
}
