import type { Chapter } from "../../../../shared/types/project.ts";
import { isOnlyPlanned } from "../../../../shared/work/chapterState.ts";
import { withPatch, withPut } from "../../../../shared/work/keptTexts.ts";
import { editChapter } from "../../stores/projects/editChapter.ts";

/**
 * Stores a script that the creator typed or loaded over the chapter as the page shows it. Another text that
 * was stored since they began stays with the chapter like every text that a made one replaces; an untouched
 * script takes no other's place. `isBehind`: the page shows that other text already. A failure reaches the
 * caller. What a model made goes through `putIntoChapter`.
 */
export async function saveScript(
  projectId: string,
  { id: chapterId, content: shown }: Chapter,
  text: string,
  isBehind: boolean,
): Promise<void> {
  const isStored = await editChapter({ projectId, chapterId }, (chapter) => {
    const { content, status } = chapter;
    const isSeen = !isBehind && content === shown;
    if (!isSeen && text !== shown) return withPut(chapter, { chapterId, text, isDraft: true });
    return withPatch(chapter, {
      status: isOnlyPlanned(chapter) ? "drafted" : status,
      ...(isSeen && { content: text }),
    });
  });
  if (!isStored) throw new Error("章节不存在");
}
