import { CAPCUT_TEXT_LENGTH, chosenChapters, chosenPart } from "../../../shared/capcutTexts.ts";
import { cutText } from "../../../shared/text.ts";
import type { CapcutChoice } from "../../../shared/types/capcut.ts";
import type { Chapter, Project, ProjectKind, Shot } from "../../../shared/types/project.ts";
import { withoutParameters } from "../../../shared/videoParameters.ts";

const SHOT_SEC = 4;
const CHAPTER_SEC = 5;

interface CapcutText {
  text: string;
  durationSec: number;
}

/** What the draft service gets. */
export interface CapcutPayload {
  name: string;
  texts: CapcutText[];
  meta: { projectId: string; projectTitle: string; kind: ProjectKind };
}

export function buildPayload(
  project: Project,
  name = "",
  choice: CapcutChoice = {},
): CapcutPayload {
  const { id, title, kind } = project;
  return {
    name: name.trim() || title,
    texts: chosenPart(chosenChapters(project, choice).flatMap(textsOf), choice),
    meta: { projectId: id, projectTitle: title, kind },
  };
}

function textsOf({ shots, content }: Chapter): CapcutText[] {
  if (shots.length > 0) return shots.map(textOfShot);
  return content.trim()
    ? [{ text: cutText(content, CAPCUT_TEXT_LENGTH), durationSec: CHAPTER_SEC }]
    : [];
}

/** Shots in files of other hands may lack any field; an empty one counts as given. */
function textOfShot(shot: Partial<Shot>): CapcutText {
  const picture = withoutParameters(shot.visualPrompt ?? shot.actionSummary ?? "");
  const text = [shot.dialogue, picture].filter(Boolean).join("\n");
  return { text: cutText(text, CAPCUT_TEXT_LENGTH), durationSec: shot.durationSec ?? SHOT_SEC };
}
