import { type SessionPromptHandle, useSessionPrompt } from "../../studio/useSessionPrompt.ts";
import type { Wizard } from "./wizard.ts";

/** What the wizard's second and third step have the model write. */
export function useWizardPrompts<Form>({
  use,
  runs: [writing, board],
  underNewName,
}: Wizard<Form>): readonly [writing: SessionPromptHandle, board: SessionPromptHandle] {
  // Another product has runs of its own, and a renamed one another name in its replies.
  use();
  const read = (prompt: SessionPromptHandle) => ({ ...prompt, reply: underNewName(prompt.reply) });
  return [read(useSessionPrompt(writing)), read(useSessionPrompt(board))];
}
