import { cutText, linesOf, withPlainBreaks } from "../../../../shared/text.ts";
import type { ProjectInit, ProjectKind } from "../../../../shared/types/project.ts";
import { chapterNumber } from "../../../../shared/work/chapterHeading.ts";
import { isScript, sceneHeadings } from "../../../../shared/work/sceneHeadings.ts";

const TITLE_LENGTH = 16;
const EPISODE_NUMBER = chapterNumber("[集话]");

function kindOf(idea: string): ProjectKind {
  // A script may talk of novels, and of a long night (漫长).
  if (isScript(idea) && !isNovelsPlan(idea)) {
    return /漫[剧画]|动漫/.test(idea) ? "comic_drama" : "short_drama";
  }
  if (idea.includes("小说")) return "novel";
  return idea.includes("漫") ? "comic_drama" : "short_drama";
}

/** A novel may be planned in acts. "改编自小说《潮信》" stands above a script. */
function isNovelsPlan(idea: string): boolean {
  const lines = linesOf(idea);
  const before = lines.slice(0, sceneHeadings(lines)[0]).join("\n");
  return before.includes("小说") && !/改编|剧本|短剧|漫剧/.test(before);
}

/** A script begins with its first episode, not always with its own title: "《潮信》第1集 灯塔". */
function titleOf(idea: string): string {
  const [first = ""] = linesOf(idea);
  // Wherever a title is named, it gets these brackets.
  const line = first.trim().replace(/^《([^《》]+)》$/, "$1");
  const [number] = EPISODE_NUMBER.exec(line) ?? [];
  if (!number || !isScript(idea)) return line;
  const [, title] = /《([^》]+)》/.exec(number) ?? [];
  return title || line.slice(number.length).replace(/^[^\p{L}\p{N}《]+/u, "") || line;
}

/** The project that a trimmed idea starts. */
export function projectFromIdea(typed: string): ProjectInit {
  const idea = withPlainBreaks(typed);
  const kind = kindOf(idea);
  return {
    kind,
    title: cutText(titleOf(idea), TITLE_LENGTH),
    premise: idea,
    target: {
      volumes: 1,
      chaptersPerVolume: kind === "novel" ? 12 : 6,
      wordsPerChapter: 2400,
      episodeMinutes: 2,
    },
  };
}
