import { create } from "zustand";
import { linesOf } from "../../../../shared/text.ts";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { isScript } from "../../../../shared/work/sceneHeadings.ts";

/** As much of a story as the home page makes a work's premise of. */
export const IDEA_LENGTH = 20_000;

/** Whether the story may go on beyond its premise, which has lost the blanks around it. */
export const isCutPremise = ({ premise }: Project) => premise.length > IDEA_LENGTH - 100;

/** Whether a drama's script came in as its premise, and stands in no episode yet. */
export function isPremiseScript({ kind, premise, volumes }: Project): boolean {
  // Divided as a plan it stands in the synopses, line by line.
  const holdsIt = ({ content, synopsis }: Chapter) =>
    content.trim() || linesOf(synopsis).some((line) => line && premise.includes(line));
  const isThere = volumes.some(({ chapters }) => chapters.some(holdsIt));
  return kind !== "novel" && !isThere && isScript(premise);
}

/** The work whose premise the script writer is to take in at its next opening; empty for none. */
export const useAwaitedPremise = create(() => ({ projectId: "" }));
