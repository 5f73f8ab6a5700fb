import type { Project } from "../../../../../shared/types/project.ts";
import { type TrackedPipeline, usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { stateText, targetName } from "../../../stores/pipelines/runTexts.ts";
import { problemOf } from "../../../stores/pipelines/standingFailures.ts";
import { StudioErrorInView } from "../../../studio/StudioError.tsx";
import { StudioProgress } from "../../../studio/StudioProgress.tsx";
import { useWriterRun, type WriterRunKind } from "../writerRuns.ts";

interface RunProgressProps {
  kind: WriterRunKind;
  project: Project;
  /** Of the failures, only this chapter's: the others stand where they were started. */
  chapterId?: string;
  onRetry: (failure: TrackedPipeline) => unknown;
}

/** The open work's run of a kind, and what went wrong until it is tried again. */
export function RunProgress({ kind, project, chapterId, onRetry }: RunProgressProps) {
  const { run, failures } = useWriterRun(kind);
  const { dismiss } = usePipelines.getState();
  const nameOfRun = (each: TrackedPipeline, ending = "") => {
    const target = targetName(each, project);
    return `${each.label}${ending}${target && ` · ${target}`}`;
  };
  return (
    <>
      {failures
        .filter(({ request }) => !chapterId || request?.targetId === chapterId)
        .map((failure) => (
          <StudioErrorInView
            key={failure.requestId}
            title={nameOfRun(failure, stateText(failure))}
            message={problemOf(failure) ?? ""}
            onRetry={() => onRetry(failure)}
            onDismiss={() => dismiss(failure.requestId)}
          />
        ))}
      {run && <StudioProgress run={run} label={nameOfRun(run)} />}
    </>
  );
}
