import type { TrackedPipeline } from "./pipelines.ts";
import { targetOf } from "./runTexts.ts";

/** What a run didn't bring, and why; nothing when all is well or the creator ended it. */
export function problemOf({ error, isCancelled, result }: TrackedPipeline): string | undefined {
  return isCancelled ? undefined : (error ?? result?.shortfall);
}

type Runs = Readonly<Record<string, TrackedPipeline>>;

function isSameWork(one: TrackedPipeline, other: TrackedPipeline): boolean {
  return (
    one.projectId === other.projectId &&
    one.kind === other.kind &&
    targetOf(one) === targetOf(other)
  );
}

/** The runs of a work that failed or ended early, until they are dismissed or the same is started again. */
export function standingFailures(running: Runs, projectId: string): TrackedPipeline[] {
  const runs = Object.values(running).filter((run) => run.projectId === projectId);
  return runs.filter(
    (run, place) =>
      problemOf(run) && !runs.slice(place + 1).some((later) => isSameWork(later, run)),
  );
}

/** The runs without the failures that this one takes up: it may be gone before they would be. */
export function withoutTriedAgain(running: Runs, run: TrackedPipeline): Runs {
  const kept = Object.entries(running).filter(
    ([id, earlier]) => id === run.requestId || !problemOf(earlier) || !isSameWork(earlier, run),
  );
  return Object.fromEntries(kept);
}

export const INCOMPLETE = "不完整";

/** How the run ended, for the head of its card. */
export function problemTitle({ error }: TrackedPipeline): string {
  return error ? "失败" : INCOMPLETE;
}

/** For the toast of a run that brought something: less than it was asked for is no success. */
export function toastKind({ result }: TrackedPipeline): "info" | "success" {
  return result?.shortfall ? "info" : "success";
}
