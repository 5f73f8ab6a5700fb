import type { TrackedPipeline } from "./pipelines.ts";
import { targetOf } from "./runTexts.ts";

/** The runs of a work that failed, until they are dismissed or the same is started again. */
export function standingFailures(
  running: Readonly<Record<string, TrackedPipeline>>,
  projectId: string,
): TrackedPipeline[] {
  const runs = Object.values(running).filter((run) => run.projectId === projectId);
  return runs.filter(
    (run, place) =>
      run.error &&
      !run.isCancelled &&
      !runs
        .slice(place + 1)
        .some((later) => later.kind === run.kind && targetOf(later) === targetOf(run)),
  );
}
