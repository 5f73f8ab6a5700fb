import { pushToRenderer } from "./push.ts";
import { runState } from "./runState.ts";

const state = runState(() => ({ waiting: new Map<string, string>(), told: new Set<string>() }));

/** Tells the creator once, whatever page they are on, also when the window opens only later. */
export function notify(matter: string, sentence: string): void {
  const { waiting, told } = state();
  if (told.has(matter)) return;
  told.add(matter);
  waiting.set(matter, sentence);
  pushToRenderer("noticesWaiting", undefined);
}

/** The matter is in order again: the next trouble with it is told. Answers whether this one was. */
export function settle(matter: string): boolean {
  const { waiting, told } = state();
  waiting.delete(matter);
  return told.delete(matter);
}

/** What is to be told now; each notice is given out once. */
export function takeNotices(): string[] {
  const { waiting } = state();
  const sentences = [...waiting.values()];
  waiting.clear();
  return sentences;
}
