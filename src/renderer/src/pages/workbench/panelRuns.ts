import type { TrackedPipeline } from "../../stores/pipelines/pipelines.ts";
import { problemOf, standingFailures } from "../../stores/pipelines/standingFailures.ts";

const RESULTS_SHOWN = 2;

/**
 * The runs that were started here for this work, by how they stand. Of those that its chats started, the
 * unfinished ones: the others wait for them.
 */
export function panelRuns(
  running: Readonly<Record<string, TrackedPipeline>>,
  projectId: string,
  chatIds: readonly string[] = [],
) {
  const all = Object.values(running);
  const runs = all.filter((run) => run.projectId === projectId);
  return {
    unfinished: all.filter(
      (run) => !run.done && (run.projectId === projectId || chatIds.includes(run.sessionId)),
    ),
    // The newest one first, and of the results too: there may be room for one only.
    failed: standingFailures(running, projectId).reverse(),
    finished: runs
      .filter((run) => run.result?.ok && !run.isDismissed && !problemOf(run))
      .slice(-RESULTS_SHOWN)
      .reverse(),
  };
}
