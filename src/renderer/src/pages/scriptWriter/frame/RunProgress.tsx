import { messageOf } from "../../../../../shared/messageOf.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { type TrackedPipeline, usePipelines } from "../../../stores/pipelines/pipelines.ts";
import { targetName } from "../../../stores/pipelines/runTexts.ts";
import { problemOf, problemTitle } from "../../../stores/pipelines/standingFailures.ts";
import { useToast } from "../../../stores/ui/ui.ts";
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
  const { cancel, clearFinished } = usePipelines.getState();
  const toast = useToast();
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
            title={nameOfRun(failure, problemTitle(failure))}
            message={problemOf(failure) ?? ""}
            onRetry={() => onRetry(failure)}
            onDismiss={() => clearFinished(failure.requestId)}
          />
        ))}
      {run && (
        <StudioProgress
          state={{ ...run, kind, label: nameOfRun(run) }}
          onCancel={() => {
            cancel(run.requestId).catch((error) => toast(messageOf(error, "取消失败"), "error"));
          }}
        />
      )}
    </>
  );
}
