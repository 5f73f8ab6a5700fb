import type { Chapter, Project, Volume } from "../../shared/types/project.ts";
import { buildChapterContext } from "./context.ts";
import { buildPrompt, type PromptPair } from "./prompts/dispatcher.ts";
import { KIND_UNIT } from "./prompts/shared.ts";

/** Fewer words than this are no chapter: the model didn't understand the task. */
export const MIN_DRAFT_WORDS = 50;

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

// A story may begin with "这是入冬后的第一场雪" and end with "希望": small talk also speaks of the task.
const OPENER =
  /^(?:好的[：:。！!，,～~]*$|(?:好的|以下是|这是|以下为|根据).*(?:正文|如下|要求|大纲|提纲|设定|[续撰]写|为[你您][写创生]|第.{1,4}[章集话]))/;
const CLOSER =
  /^(?:以上就是|如需|备注|(?:希望|如果你).*(?:[你您](?:会)?喜欢|[你您]的要求|满意|符合|调整|修改|续写|反馈|帮到[你您]|下一[章集话]))/;

/** The chapter's text out of a reply: without fence, repeated title and the model's small talk. */
export function cleanDraftText(reply: string, project: Project, chapter: Chapter): string {
  const unit = KIND_UNIT[project.kind].chapter;
  const titleLine = new RegExp(`^第[0-9一二三四五六七八九十百千]+${unit}.{0,30}$`);
  const isPreamble = (line: string) => titleLine.test(line) || OPENER.test(line);
  const isSignOff = (line: string) => CLOSER.test(line) || /^-{3,}$/.test(line);

  const lines = withoutFence(reply.trim()).split("\n");
  let first = 0;
  let end = lines.length;
  while (first < end && isPreamble(lines[first]?.trim() ?? "")) first += 1;
  while (end > first && isSignOff(lines[end - 1]?.trim() ?? "")) end -= 1;
  return lines.slice(first, end).join("\n").trim() || reply.trim() || chapter.title;
}

/** Only a fence around the whole text counts. */
function withoutFence(text: string): string {
  const opening = /^```[A-Za-z]*\s*?\n/.exec(text)?.[0];
  if (!opening || !text.endsWith("\n```")) return text;
  return text.slice(opening.length, -"\n```".length).trim();
}
