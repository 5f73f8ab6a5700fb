import { pushTo } from "./push.ts";

let waiting: string[] = [];

/** Tells the creator, whatever page they are on. */
export function notify(sentence: string): void {
  waiting.push(sentence);
  pushTo("noticesWaiting", undefined);
}

/** Each is given out once. */
export function takeNotices(): string[] {
  const taken = waiting;
  waiting = [];
  return taken;
}
