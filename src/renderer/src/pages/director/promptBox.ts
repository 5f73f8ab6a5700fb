import { create } from "zustand";
import { type DirectorState, selectedKeyframe, useDirector } from "./useDirector.ts";

/** What was typed for a keyframe and isn't written into it yet. It outlives the page. */
export const useUnsentPrompts = create<Record<string, string>>(() => ({}));

type Place = Pick<DirectorState, "projectId" | "selectedId">;

const placeOf = ({ projectId, selectedId }: Place) => `${projectId} ${selectedId}`;

export function promptText(state: DirectorState, unsent = useUnsentPrompts.getState()): string {
  return unsent[placeOf(state)] ?? selectedKeyframe(state)?.prompt ?? "";
}

/** For the selected keyframe; null goes back to its own prompt. */
export function keepPromptText(text: string | null): void {
  const place = placeOf(useDirector.getState());
  useUnsentPrompts.setState(
    ({ [place]: _, ...others }) => (text === null ? others : { ...others, [place]: text }),
    true,
  );
}
