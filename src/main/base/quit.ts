import { runState } from "./runState.ts";

type LastWork = () => void | Promise<void>;

const state = runState(() => ({ lastWork: [] as LastWork[] }));

/** Has `work` done when the core ends, after the window has closed: writing what is still in memory,
 * ending child processes. */
export function onQuit(work: LastWork): void {
  state().lastWork.push(work);
}

/** One that fails holds up none of the others. */
export async function doLastWork(): Promise<void> {
  const results = await Promise.allSettled(state().lastWork.map(async (work) => work()));
  for (const result of results) if (result.status === "rejected") console.error(result.reason);
}
