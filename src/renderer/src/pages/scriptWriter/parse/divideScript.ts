import { PROJECT_KIND_META } from "../../../../../shared/kinds.ts";
import type { Chapter, Project, Volume } from "../../../../../shared/types/project.ts";
import { isNumbered } from "../../../../../shared/work/chapterNumbers.ts";
import { withPut } from "../../../../../shared/work/keptTexts.ts";
import {
  appendChapterToVolume,
  flattenChapters,
  makeChapter,
  mapChapters,
  volumeOfChapter,
} from "../../../stores/projects/volumes.ts";
import { isSameText } from "../replacedTexts.ts";
import type { EpisodePart } from "./episodeParts.ts";

/**
 * The work's volumes with each part in its episode. Missing episodes follow the last one; null in a work
 * that has no place for them.
 */
export function withParts(project: Project, parts: readonly EpisodePart[]): Volume[] | null {
  const { unit } = PROJECT_KIND_META[project.kind];
  const chapters = flattenChapters(project);
  const home = volumeOfChapter(project.volumes, chapters.at(-1)?.chapter.id) ?? project.volumes[0];
  if (!home) return null;
  let volumes = project.volumes;
  const make = (order: number) => makeChapter("new-", { title: `第${order}${unit}`, order });
  for (let count = chapters.length; count < (parts.at(-1)?.number ?? 0); count += 1) {
    volumes = appendChapterToVolume(volumes, home.id, make) ?? volumes;
  }
  let number = 0;
  return mapChapters(volumes, (chapter) => {
    number += 1;
    const part = parts.find((each) => each.number === number);
    return part ? withPart(chapter, part) : chapter;
  });
}

function withPart(chapter: Chapter, part: EpisodePart): Chapter {
  const { id: chapterId } = chapter;
  const put = { chapterId, text: part.text, isDraft: true };
  return {
    ...(hasNewText(chapter, part) ? withPut(chapter, put) : chapter),
    title: episodeTitle(chapter, part),
  };
}

/** A heading alone takes no text's place. */
export const hasNewText = ({ content }: Pick<Chapter, "content">, { text }: EpisodePart) =>
  text !== "" && !isSameText(text, content);

/** A title of the episode's own stays. */
export const episodeTitle = ({ title }: Pick<Chapter, "title">, part: EpisodePart) =>
  part.title && (!title.trim() || isNumbered(title.trim())) ? part.title : title;
