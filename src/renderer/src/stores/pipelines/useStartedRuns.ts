import { type TrackedPipeline, usePipelines } from "./pipelines.ts";
import { standingFailures } from "./standingFailures.ts";

/** What a page's button has started in a work, by the label that the page gave it. */
export function useStartedRuns(
  projectId: string,
  label: string,
): {
  /** The one under way. */
  run: TrackedPipeline | undefined;
  /** What went wrong before, until it is tried again or dismissed. */
  failures: readonly TrackedPipeline[];
} {
  const running = usePipelines((state) => state.running);
  return {
    run: Object.values(running).findLast(
      (run) => !run.done && run.projectId === projectId && run.label === label,
    ),
    failures: standingFailures(running, projectId).filter((run) => run.label === label),
  };
}
