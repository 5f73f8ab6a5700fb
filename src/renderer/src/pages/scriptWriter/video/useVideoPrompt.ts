import { byWork } from "../../../stores/projects/byWork.ts";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import { type FieldContent, wayBackIn, withText } from "../replacedTexts.ts";

interface TypedPrompt extends FieldContent {
  projectId: string;
  /** Empty without a linked shot. */
  shotId: string;
  /** The shot's own prompt that it was typed over. */
  own: string;
  /** A task or the shot has it: from now on it gives way to a change of the shot. */
  isSent: boolean;
}

const NOTHING_TYPED: TypedPrompt = {
  projectId: "",
  shotId: "",
  text: "",
  isUntouched: false,
  own: "",
  isSent: false,
  replaced: [],
};

/** What stands in the prompt boxes in place of the shots' own prompts. */
const usePrompts = byWork<TypedPrompt>();
const { getState: prompts, setState } = usePrompts;

/** The text of a shot's prompt box; `own` is what the shot itself gives for it. */
export function useVideoPrompt(projectId: string, shotId: string, own: string) {
  const key = `${projectId}/${shotId}`;
  const fromShot = { projectId, shotId, own, text: own, isUntouched: true, isSent: true };
  const shownOf = (typed?: TypedPrompt): TypedPrompt =>
    typed && (!typed.isSent || typed.own === own)
      ? typed
      : { ...NOTHING_TYPED, ...typed, ...fromShot };
  const shown = shownOf(usePrompts((all) => all[key]));
  const { text } = shown;

  function change(edit: (now: TypedPrompt) => TypedPrompt): void {
    const now = shownOf(prompts()[key]);
    const next = edit(now);
    const isSent = next.text === now.text ? next.isSent : next.text === own;
    setState({ [key]: { ...next, own, isSent } });
  }
  return {
    text,
    isTyped: text.trim() !== own.trim(),
    change: (next: string) => change((now) => ({ ...now, text: next, isUntouched: false })),
    /** Puts in what the shot gives. */
    readShot: () => change((now) => withText(now, own, true)),
    wayBack: wayBackIn(shown, change),
    /** The text is in a task or in the shot now, unless something else was typed since this was drawn. */
    markSent: () => change((now) => ({ ...now, isSent: now.isSent || now.text === text })),
  };
}

const isWorthSaving = ({ isSent, text, own, replaced }: TypedPrompt) =>
  replaced.length > 0 || (!isSent && text.trim() !== "" && text !== own);

export const typedPrompts = saveTyped(
  "videoPrompts",
  usePrompts,
  (all) => Object.fromEntries(Object.entries(all).filter(([, typed]) => isWorthSaving(typed))),
  NOTHING_TYPED,
);
