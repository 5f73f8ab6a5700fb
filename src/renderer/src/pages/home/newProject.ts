import { cutText } from "../../../../shared/text.ts";
import type { ProjectInit, ProjectKind } from "../../../../shared/types/project.ts";

const TITLE_LENGTH = 16;

function kindOf(idea: string): ProjectKind {
  if (idea.includes("小说")) return "novel";
  return idea.includes("漫") ? "comic_drama" : "short_drama";
}

/** The project that a trimmed idea starts. */
export function projectFromIdea(idea: string): ProjectInit {
  const kind = kindOf(idea);
  return {
    kind,
    title: cutText(idea, TITLE_LENGTH),
    premise: idea,
    target: {
      volumes: 1,
      chaptersPerVolume: kind === "novel" ? 12 : 6,
      wordsPerChapter: 2400,
      episodeMinutes: 2,
    },
  };
}
