import type { Chapter, Project, Volume } from "../../shared/types/project.ts";
import { withoutDressing } from "../../shared/withoutDressing.ts";
import { buildChapterContext } from "./context.ts";
import { buildPrompt, type PromptPair } from "./prompts/dispatcher.ts";
import { KIND_UNIT } from "./prompts/shared.ts";

/** Fewer words than this are no chapter: the model didn't understand the task. */
export const MIN_DRAFT_WORDS = 50;

const LONGEST_TITLE = 30;

/** The prompt for a chapter's whole text, with the chapter context as its memory. */
export function buildDraftPrompt(
  project: Project,
  volume: Volume,
  chapter: Chapter,
  instruction: string | undefined,
): PromptPair {
  const memory = buildChapterContext(project, chapter, volume);
  return buildPrompt({ kind: "chapter-draft", project, volume, chapter, memory, instruction });
}

/** The chapter's text out of a reply: without the heading that the chapter has anyway. */
export function cleanDraftText(reply: string, project: Project, chapter: Chapter): string {
  const unit = KIND_UNIT[project.kind].chapter;
  const numbered = new RegExp(
    `^(?:《[^》]*》\\s*)?第\\s*[0-9一二三四五六七八九十百千]+\\s*${unit}`,
  );
  const titles = [project.title, chapter.title, chapter.title.replace(numbered, "").trim()];
  const isHeading = (line: string) => {
    const [number] = numbered.exec(line) ?? [];
    const isNumbered = number !== undefined && line.length <= number.length + LONGEST_TITLE;
    return (isNumbered && !/[。，；：…]$/.test(line)) || (line !== "" && titles.includes(line));
  };
  return withoutDressing(reply, { isHeading }) || chapter.title;
}
