import type { TrackedPipeline } from "../../stores/pipelines/pipelines.ts";

const RUNS_SHOWN = 4;
const RESULTS_SHOWN = 2;

/** The newest runs that were started here for this work, by how they stand. */
export function panelRuns(running: Readonly<Record<string, TrackedPipeline>>, projectId: string) {
  const latest = Object.values(running)
    .filter((run) => run.projectId === projectId)
    .slice(-RUNS_SHOWN);
  const wasTriedAgain = ({ kind }: TrackedPipeline, place: number) =>
    latest.slice(place + 1).some((later) => later.kind === kind);
  return {
    unfinished: latest.filter(({ done }) => !done),
    failed: latest.filter(
      (run, place) => run.error && !run.isCancelled && !wasTriedAgain(run, place),
    ),
    finished: latest.filter(({ done, result }) => done && result?.ok).slice(-RESULTS_SHOWN),
  };
}
