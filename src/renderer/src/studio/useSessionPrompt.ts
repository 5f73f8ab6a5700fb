import { useCallback, useEffect, useRef } from "react";
import { useStore } from "zustand";
import { useEachFrame } from "../browser/useEachFrame.ts";
import { type PromptState, promptRun, type SessionPromptResult } from "./promptRun.ts";
import { tellElsewhere } from "./tellElsewhere.ts";

export interface SessionPromptHandle extends PromptState {
  isRunning: boolean;
  /** Answers neither text nor error when the page has gone meanwhile: its reply is there on coming back. */
  run: (title: string, prompt: string) => Promise<SessionPromptResult>;
  reset: () => void;
}

const sameState = (state: PromptState) => state;
const statusOf = ({ status }: PromptState) => status;

/** One model reply at a time to a page's own prompts. The key names the tool, and the work if it has one. */
export function useSessionPrompt(key: string): SessionPromptHandle {
  const { state, run, reset } = promptRun(key);
  const shown = useEachFrame(state, sameState);
  // Pieces may wait for the next frame; a button that starts a run has to know it at the next click.
  useStore(state, statusOf);
  const shownKey = useRef<string | null>(null);
  useEffect(() => {
    shownKey.current = key;
    return () => {
      shownKey.current = null;
    };
  }, [key]);

  const runHere = useCallback<SessionPromptHandle["run"]>(
    async (title, prompt) => {
      const result = await tellElsewhere(title, run(title, prompt));
      return shownKey.current === key ? result : { ...result, text: null, error: null };
    },
    [key, run],
  );
  return { ...shown, isRunning: shown.status === "running", run: runHere, reset };
}
