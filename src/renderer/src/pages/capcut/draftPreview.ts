import {
  CAPCUT_TEXTS_AT_MOST,
  chosenChapters,
  chosenPart,
} from "../../../../shared/capcutTexts.ts";
import type { CapcutChoice } from "../../../../shared/types/capcut.ts";
import type { Chapter, Project, Shot } from "../../../../shared/types/project.ts";
import { isOfOldScript } from "../../../../shared/work/madeFrom.ts";

const SHOT_SECONDS = 4;
const CHAPTER_SECONDS = 5;

export interface CapcutPreview {
  chapters: number;
  shots: number;
  /** Those whose shots were made from an older script. */
  outdated: Chapter[];
  /** The texts that the draft takes; `candidates` is what there would be without the limit. */
  texts: number;
  candidates: number;
  /** The texts of the draft together; may hold a fraction. */
  durationSec: number;
  capped: boolean;
}

/** What a draft of the work will hold: a text for each shot, one for a chapter that has only prose. */
export function capcutDraftPreview(
  project: Project | null,
  choice: CapcutChoice = {},
): CapcutPreview {
  const chapters = project ? chosenChapters(project, choice) : [];
  const seconds = chapters.flatMap(({ shots, content }) => {
    if (shots?.length) return shots.map(secondsOf);
    return content?.trim() ? [CHAPTER_SECONDS] : [];
  });
  const taken = chosenPart(seconds, choice);
  return {
    chapters: chapters.length,
    shots: chapters.reduce((sum, { shots }) => sum + (shots?.length ?? 0), 0),
    outdated: chapters.filter((chapter) => chapter.shots?.length && isOfOldScript(chapter)),
    texts: taken.length,
    candidates: seconds.length,
    durationSec: taken.reduce((sum, duration) => sum + duration, 0),
    capped: seconds.length > CAPCUT_TEXTS_AT_MOST,
  };
}

/** Which of the texts a part takes: "61–120". */
export function partRange(part: number, candidates: number): string {
  const last = Math.min(part * CAPCUT_TEXTS_AT_MOST, candidates);
  return `${(part - 1) * CAPCUT_TEXTS_AT_MOST + 1}–${last}`;
}

/** What the draft is called until the creator names it: drafts of one work are told apart by it. */
export function draftName(project: Project, choice: CapcutChoice, candidates: number): string {
  const { chapterId, part = 1 } = choice;
  const [chapter] = chapterId ? chosenChapters(project, choice) : [];
  const range = part > 1 && partRange(part, candidates);
  return [project.title, chapter?.title, range].filter(Boolean).join(" · ");
}

/** Stored durations may be texts, or missing. */
function secondsOf({ durationSec }: Shot): number {
  const seconds = Number(durationSec);
  return Number.isFinite(seconds) && seconds > 0 ? seconds : SHOT_SECONDS;
}
