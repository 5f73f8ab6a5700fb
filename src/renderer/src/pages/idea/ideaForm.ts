import { create } from "zustand";
import { IDEA_EXAMPLES } from "./ideaExamples.ts";
import type { IdeaInput } from "./ideaPrompt.ts";

interface IdeaForm {
  input: IdeaInput;
  /** The creator's own conditions, which an example took the place of. */
  replaced: IdeaInput | null;
}

const EMPTY_INPUT: IdeaInput = { topic: "", genre: "", protagonist: "", conflict: "", vibe: "" };

/** Outlives the page. */
export const useIdeaForm = create<IdeaForm>(() => ({ input: EMPTY_INPUT, replaced: null }));

export function changeIdea(fields: Partial<IdeaInput>): void {
  useIdeaForm.setState(({ input }) => ({ input: { ...input, ...fields } }));
}

/** Fills in all conditions at once; what the creator wrote can be taken back the same way. */
export function fillIdea(next: IdeaInput): void {
  useIdeaForm.setState(({ input, replaced }) => {
    const kept = isOwn(input) ? input : replaced;
    return { input: next, replaced: kept === next ? null : kept };
  });
}

function isOwn(input: IdeaInput): boolean {
  const isExample = IDEA_EXAMPLES.some((example) => example.input === input);
  return !isExample && Object.values(input).some((condition) => condition.trim());
}
