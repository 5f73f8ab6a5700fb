import { keptByWork } from "../../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";
import type { FieldWayBackProps } from "../FieldWayBack.tsx";
import { isSameText, withReplaced } from "../replacedTexts.ts";

interface TypedPrompt {
  projectId: string;
  /** Empty without a linked shot. */
  shotId: string;
  text: string;
  /** The shot's own prompt that it was typed over. */
  own: string;
  /** A task or the shot has it: from now on it gives way to a change of the shot. */
  isSent: boolean;
  /** What other texts took the place of here, as it is offered. */
  replaced: readonly string[];
}

const NOTHING_TYPED: TypedPrompt = {
  projectId: "",
  shotId: "",
  text: "",
  own: "",
  isSent: false,
  replaced: [],
};

/** What stands in the prompt boxes in place of the shots' own prompts. */
const usePrompts = keptByWork<TypedPrompt>();
const { getState: prompts, setState } = usePrompts;

/** The text of a shot's prompt box; `own` is what the shot itself gives for it. */
export function useVideoPrompt(projectId: string, shotId: string, own: string) {
  const key = `${projectId}/${shotId}`;
  const typed = usePrompts((all) => all[key]);
  const isShown = typed && (!typed.isSent || typed.own === own);
  const text = isShown ? typed.text : own;
  const replaced = typed?.replaced.find((each) => !isSameText(each, text)) ?? null;

  const now = () => prompts()[key] ?? { ...NOTHING_TYPED, projectId, shotId, text: own };
  const set = (fields: Partial<TypedPrompt>) =>
    setState({ [key]: { ...now(), text, own, ...fields } });
  const put = (next: string, comesBack = false) =>
    set({
      text: next,
      isSent: next === own,
      replaced: withReplaced(now().replaced, text, next, comesBack),
    });
  const wayBack: FieldWayBackProps = {
    replaced,
    onTakeBack: () => replaced !== null && put(replaced, true),
    onDismiss: () => set({ replaced: now().replaced.filter((each) => each !== replaced) }),
  };
  return {
    text,
    isTyped: text.trim() !== own.trim(),
    change: (next: string) => set({ text: next, isSent: false }),
    /** Puts in what the shot gives. */
    readShot: () => put(own),
    wayBack,
    /** The text is in a task or in the shot now, unless something else was typed since this was drawn. */
    markSent: () => now().text === text && set({ isSent: true }),
  };
}

const isKept = ({ isSent, text, own, replaced }: TypedPrompt) =>
  replaced.length > 0 || (!isSent && text.trim() !== "" && text !== own);

export const keptPrompts = keepTyped(
  "videoPrompts",
  usePrompts,
  (all) => Object.fromEntries(Object.entries(all).filter(([, typed]) => isKept(typed))),
  NOTHING_TYPED,
);
