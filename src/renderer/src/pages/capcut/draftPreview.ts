import type { Project, Shot } from "../../../../shared/types/project.ts";

/** The most texts that one draft takes. */
const CAPCUT_TEXT_LIMIT = 60;

const SHOT_SECONDS = 4;
const CHAPTER_SECONDS = 5;

export interface CapcutPreview {
  chapters: number;
  shots: number;
  /** The texts that the draft takes; `candidates` is what the work would give without the limit. */
  texts: number;
  candidates: number;
  /** The texts of the draft together; may hold a fraction. */
  durationSec: number;
  capped: boolean;
}

/** What a draft of the work will hold: a text for each shot, one for a chapter that has only prose. */
export function capcutDraftPreview(project: Project | null): CapcutPreview {
  const chapters = project?.volumes.flatMap((volume) => volume.chapters) ?? [];
  const seconds = chapters.flatMap(({ shots, content }) => {
    if (shots?.length) return shots.map(secondsOf);
    return content?.trim() ? [CHAPTER_SECONDS] : [];
  });
  const taken = seconds.slice(0, CAPCUT_TEXT_LIMIT);
  return {
    chapters: chapters.length,
    shots: chapters.reduce((sum, { shots }) => sum + (shots?.length ?? 0), 0),
    texts: taken.length,
    candidates: seconds.length,
    durationSec: taken.reduce((sum, duration) => sum + duration, 0),
    capped: seconds.length > CAPCUT_TEXT_LIMIT,
  };
}

/** Stored durations may be texts, or missing. */
function secondsOf({ durationSec }: Shot): number {
  const seconds = Number(durationSec);
  return Number.isFinite(seconds) && seconds > 0 ? seconds : SHOT_SECONDS;
}
