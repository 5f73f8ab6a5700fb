import { isRecord } from "../../../../shared/isRecord.ts";
import { readJson, writeStored } from "../../browser/uiStorage.ts";
import { forgetKept, keptByWork } from "../../stores/projects/keptByWork.ts";
import { type DirectorState, selectedKeyframe, useDirector } from "./useDirector.ts";

const STORAGE_KEY = "iw.unsentPrompts";

function storedPrompts(): Record<string, string> {
  const stored = readJson(STORAGE_KEY);
  return isRecord(stored) ? (stored as Record<string, string>) : {};
}

/** What was typed for a keyframe and isn't written into it yet. It outlives the program. */
export const useUnsentPrompts = keptByWork(storedPrompts());

useUnsentPrompts.subscribe((prompts) => writeStored(STORAGE_KEY, JSON.stringify(prompts)));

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
