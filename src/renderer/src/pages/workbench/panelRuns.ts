import type { TrackedPipeline } from "../../stores/pipelines/pipelines.ts";
import { standingFailures } from "../../stores/pipelines/standingFailures.ts";

const RESULTS_SHOWN = 2;

/** The runs that were started here for this work, by how they stand. */
export function panelRuns(running: Readonly<Record<string, TrackedPipeline>>, projectId: string) {
  const runs = Object.values(running).filter((run) => run.projectId === projectId);
  return {
    unfinished: runs.filter(({ done }) => !done),
    failed: standingFailures(running, projectId),
    // The newest one first: it may have something to say.
    finished: runs
      .filter(({ done, result }) => done && result?.ok)
      .slice(-RESULTS_SHOWN)
      .reverse(),
  };
}
