import { cutText, linesOf } from "../../../../shared/text.ts";
import type { ProjectInit, ProjectKind } from "../../../../shared/types/project.ts";
import { sceneHeadings } from "../../../../shared/work/sceneHeadings.ts";
import { withPlainBreaks } from "../../editor/outsideText.ts";

const TITLE_LENGTH = 16;

function kindOf(idea: string): ProjectKind {
  // A script may talk of novels; one heading alone may stand in a novel's idea, too.
  const isScript = sceneHeadings(linesOf(idea)).length > 1;
  if (idea.includes("小说") && !isScript) return "novel";
  return idea.includes("漫") ? "comic_drama" : "short_drama";
}

/** The project that a trimmed idea starts. */
export function projectFromIdea(typed: string): ProjectInit {
  const idea = withPlainBreaks(typed);
  const [title = ""] = linesOf(idea);
  const kind = kindOf(idea);
  return {
    kind,
    title: cutText(title, TITLE_LENGTH),
    premise: idea,
    target: {
      volumes: 1,
      chaptersPerVolume: kind === "novel" ? 12 : 6,
      wordsPerChapter: 2400,
      episodeMinutes: 2,
    },
  };
}
