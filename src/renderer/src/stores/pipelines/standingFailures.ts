import type { TrackedPipeline } from "./pipelines.ts";
import { targetOf } from "./runTexts.ts";

/** What a run didn't bring, and why; nothing when all is well or the creator ended it. */
export function problemOf({ error, isCancelled, result }: TrackedPipeline): string | undefined {
  return isCancelled ? undefined : (error ?? result?.shortfall);
}

function isSameWork(one: TrackedPipeline, other: TrackedPipeline): boolean {
  return (
    one.projectId === other.projectId &&
    one.kind === other.kind &&
    targetOf(one) === targetOf(other)
  );
}

/** The runs of a work that failed or ended early, until they are dismissed or the same is started again. */
export function standingFailures(
  running: Readonly<Record<string, TrackedPipeline>>,
  projectId: string,
): TrackedPipeline[] {
  const runs = Object.values(running).filter((run) => run.projectId === projectId);
  return runs.filter(
    (run, place) =>
      problemOf(run) &&
      !run.isDismissed &&
      !runs.slice(place + 1).some((later) => isSameWork(later, run)),
  );
}
