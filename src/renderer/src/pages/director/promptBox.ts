import { forgetKept, keptByWork } from "../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../stores/typed/keepTyped.ts";
import { type DirectorState, selectedKeyframe, useDirector } from "./useDirector.ts";

/** What was typed for a keyframe and isn't written into it yet. */
export const useUnsentPrompts = keptByWork<string>();

export const keptPrompts = keepTyped("directorPrompts", useUnsentPrompts, (prompts) => prompts, "");

type Place = Pick<DirectorState, "projectId" | "selectedId">;

const placeOf = ({ projectId, selectedId }: Place) => `${projectId}/${selectedId}`;

export function promptText(state: DirectorState, unsent = useUnsentPrompts.getState()): string {
  return unsent[placeOf(state)] ?? selectedKeyframe(state)?.prompt ?? "";
}

/** For the selected keyframe; null goes back to its own prompt. */
export function keepPromptText(text: string | null): void {
  const place = placeOf(useDirector.getState());
  if (text === null) forgetKept(useUnsentPrompts, place);
  else useUnsentPrompts.setState({ [place]: text });
}
