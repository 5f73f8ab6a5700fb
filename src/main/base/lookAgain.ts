import { runState } from "./runState.ts";

type Look = () => void | Promise<void>;

const state = runState(() => ({ looks: [] as Look[] }));

/** Has `look` find out whether another program has written its files, whenever the creator comes back. */
export function onLookAgain(look: Look): void {
  state().looks.push(look);
}

/** What is found is pushed to the window. */
export async function lookAgain(): Promise<void> {
  const results = await Promise.allSettled(state().looks.map(async (look) => look()));
  for (const result of results) if (result.status === "rejected") console.error(result.reason);
}
