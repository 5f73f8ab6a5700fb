import { create } from "zustand";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
import { IDEA_EXAMPLES } from "./ideaExamples.ts";
import type { IdeaInput } from "./ideaPrompt.ts";

interface IdeaForm {
  input: IdeaInput;
  /** The creator's own conditions that others took the place of; the last ones first. */
  replaced: readonly IdeaInput[];
}

const EMPTY_INPUT: IdeaInput = { topic: "", genre: "", protagonist: "", conflict: "", vibe: "" };

/** Outlives the page. */
export const useIdeaForm = create<IdeaForm>(() => ({ input: EMPTY_INPUT, replaced: [] }));

export const keptIdea = keepTyped("idea", useIdeaForm, (form) => form);

export function changeIdea(fields: Partial<IdeaInput>): void {
  useIdeaForm.setState(({ input }) => ({ input: { ...input, ...fields } }));
}

/** Fills in all conditions at once; the creator's own can be taken back. */
export function fillIdea(next: IdeaInput): void {
  useIdeaForm.setState(({ input, replaced }) => ({
    input: next,
    replaced: isOwn(input) ? [input, ...replaced] : replaced,
  }));
}

/** Each call brings the ones before, and after the first ones the last again. */
export function takeIdeaBack(): void {
  useIdeaForm.setState(({ input, replaced: [next, ...others] }) => {
    if (!next) return {};
    return { input: next, replaced: isOwn(input) ? [...others, input] : others };
  });
}

function isOwn(input: IdeaInput): boolean {
  const isExample = IDEA_EXAMPLES.some((example) => example.input === input);
  return !isExample && Object.values(input).some((condition) => condition.trim());
}
