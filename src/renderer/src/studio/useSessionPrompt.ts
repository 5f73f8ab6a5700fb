import { useCallback } from "react";
import { useStore } from "zustand";
import { useEachFrame } from "../browser/useEachFrame.ts";
import { type PromptRun, type PromptState, promptRun, type RunPrompt } from "./promptRun.ts";
import { tellReply } from "./tellReply.ts";

export interface SessionPromptHandle extends PromptState {
  isRunning: boolean;
  /** Answers also when the page has gone meanwhile; the creator is told of the outcome then. */
  run: RunPrompt;
  stop: PromptRun["stop"];
  reset: () => void;
}

const sameState = (state: PromptState) => state;
const statusOf = ({ status }: PromptState) => status;

/** One model reply at a time to a page's own prompts. The key names the tool, and the work if it has one. */
export function useSessionPrompt(key: string): SessionPromptHandle {
  const { state, run, stop, reset } = promptRun(key);
  const shown = useEachFrame(state, sameState);
  // Pieces may wait for the next frame; a button that starts a run has to know it at the next click.
  useStore(state, statusOf);
  const runAndTell = useCallback<RunPrompt>(
    (title, ...prompt) => tellReply(title, run(title, ...prompt)),
    [run],
  );
  return { ...shown, isRunning: shown.status === "running", run: runAndTell, stop, reset };
}
