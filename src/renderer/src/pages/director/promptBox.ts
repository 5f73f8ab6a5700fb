import { byWork, forgetEntry } from "../../stores/projects/byWork.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import { type DirectorState, selectedKeyframe, useDirector } from "./useDirector.ts";

/** What was typed for a keyframe and isn't written into it yet. */
export const useUnsentPrompts = byWork<string>();

export const typedPrompts = saveTyped("directorPrompts", useUnsentPrompts, (all) => all, "");

type Place = Pick<DirectorState, "projectId" | "selectedId">;

const placeOf = ({ projectId, selectedId }: Place) => `${projectId}/${selectedId}`;

export function promptText(state: DirectorState, unsent = useUnsentPrompts.getState()): string {
  return unsent[placeOf(state)] ?? selectedKeyframe(state)?.prompt ?? "";
}

/** For the selected keyframe; null goes back to its own prompt. */
export function typePrompt(text: string | null): void {
  const place = placeOf(useDirector.getState());
  if (text === null) forgetEntry(useUnsentPrompts, place);
  else useUnsentPrompts.setState({ [place]: text });
}
