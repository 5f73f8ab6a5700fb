import { create } from "zustand";
import { isSame } from "../../../../shared/isSame.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import { type Filled, fill, textIn, wayBackTo } from "../../studio/replacedFields.ts";
import { IDEA_EXAMPLES } from "./ideaExamples.ts";
import type { IdeaInput } from "./ideaPrompt.ts";

interface IdeaForm {
  input: IdeaInput;
  /** The creator's own conditions that others took the place of. */
  replaced: Filled<IdeaInput>["replaced"];
}

const EMPTY_INPUT: IdeaInput = { topic: "", genre: "", protagonist: "", conflict: "", vibe: "" };

/** Outlives the page. */
export const useIdeaForm = create<IdeaForm>(() => ({ input: EMPTY_INPUT, replaced: [] }));

export const typedIdea = saveTyped("idea", useIdeaForm, ({ replaced, input }) => ({
  replaced,
  input,
}));

const isExample = (conditions: Partial<IdeaInput>) =>
  IDEA_EXAMPLES.some(({ input }) => isSame({ ...input, ...conditions }, input));

const filled = ({ input, replaced }: IdeaForm): Filled<IdeaInput> => ({
  fields: input,
  replaced,
  textOf: (conditions) => (isExample(conditions) ? "" : textIn(conditions)),
});

const put = ({ fields, replaced }: Filled<IdeaInput>) =>
  useIdeaForm.setState({ input: fields, replaced });

export function changeIdea(fields: Partial<IdeaInput>): void {
  useIdeaForm.setState(({ input }) => ({ input: { ...input, ...fields } }));
}

/** Fills in all conditions at once; the creator's own can be taken back. */
export const fillIdea = (next: IdeaInput) => put(fill(filled(useIdeaForm.getState()), next));

export const wayBackInIdea = (form: IdeaForm) => wayBackTo(filled(form), put);
