import { runState } from "../base/runState.ts";

const state = runState(() => ({ projectQueues: new Map<string, Promise<void>>() }));

/** Whether a body that is handed in now has to wait. */
export function isProjectBusy(projectId: string): boolean {
  return state().projectQueues.has(projectId);
}

/** Settles when every body that was handed in by now has ended. */
export async function projectsFree(): Promise<void> {
  await Promise.all(state().projectQueues.values());
}

/** Runs the bodies of one project one at a time, in the order in which they came. */
export async function withProjectLock<T>(projectId: string, body: () => Promise<T>): Promise<T> {
  const { projectQueues } = state();
  const turn = (projectQueues.get(projectId) ?? Promise.resolve()).then(body);
  const settled = turn.then(
    () => {},
    () => {},
  );
  projectQueues.set(projectId, settled);
  try {
    return await turn;
  } finally {
    if (projectQueues.get(projectId) === settled) projectQueues.delete(projectId);
  }
}
