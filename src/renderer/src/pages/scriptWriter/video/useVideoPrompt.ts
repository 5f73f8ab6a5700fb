import { forgetKept, keptByWork } from "../../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";

interface TypedPrompt {
  projectId: string;
  /** Empty without a linked shot. */
  shotId: string;
  text: string;
  /** The shot's own prompt that it was typed over. */
  own: string;
  /** A task has it: from now on it gives way to a change of the shot. */
  isSent: boolean;
}

/** What stands in the prompt boxes in place of the shots' own prompts. */
const usePrompts = keptByWork<TypedPrompt>();
const { getState: prompts, setState } = usePrompts;

/** The text of a shot's prompt box; `own` is what the shot itself gives for it. */
export function useVideoPrompt(projectId: string, shotId: string, own: string) {
  const key = `${projectId}/${shotId}`;
  const typed = usePrompts((all) => all[key]);
  const isShown = typed && (!typed.isSent || typed.own === own);
  const text = isShown ? typed.text : own;
  const isStill = () => (prompts()[key]?.text ?? own) === text;
  return {
    text,
    isTyped: text.trim() !== own.trim(),
    change: (next: string) =>
      setState({ [key]: { projectId, shotId, text: next, own, isSent: false } }),
    /** Shows what the shot gives, unless something else was typed since this was drawn. */
    followShot: () => isStill() && forgetKept(usePrompts, key),
    /** The text is in a task now. */
    markSent: () => {
      const now = prompts()[key];
      if (now && isStill()) setState({ [key]: { ...now, isSent: true } });
    },
  };
}

const isUnsent = ({ isSent, text, own }: TypedPrompt) =>
  !isSent && text.trim() !== "" && text !== own;

export const keptPrompts = keepTyped(
  "videoPrompts",
  usePrompts,
  (all) => Object.fromEntries(Object.entries(all).filter(([, typed]) => isUnsent(typed))),
  { projectId: "", shotId: "", text: "", own: "", isSent: false },
);
