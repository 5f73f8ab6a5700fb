import { create } from "zustand";

export interface Saying {
  id: number;
  text: string;
}

/** Several may come at once. */
const AT_ONCE = 3;

export const useSaid = create<readonly Saying[]>(() => []);

let count = 0;

/** For those who hear the window, where no toast and no alert tells the same. */
export function say(text: string): void {
  count += 1;
  useSaid.setState([...useSaid.getState(), { id: count, text }].slice(-AT_ONCE), true);
}
