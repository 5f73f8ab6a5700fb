import { type SessionPromptHandle, useSessionPrompt } from "../../studio/useSessionPrompt.ts";
import type { Wizard } from "./wizard.ts";

/** What the wizard's second and third step have the model write. */
export function useWizardPrompts<Form>({
  use,
  runs: [writing, board],
}: Wizard<Form>): readonly [writing: SessionPromptHandle, board: SessionPromptHandle] {
  // What begins anew has runs of its own.
  use();
  return [useSessionPrompt(writing), useSessionPrompt(board)];
}
