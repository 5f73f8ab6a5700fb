import type { ReactNode } from "react";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { useQuestion } from "../../widgets/useQuestion.tsx";
import { replacedByRun } from "./replacedByRun.ts";

/** Starts a run, after the creator has agreed to what it takes the place of in the work. */
export function useAskToRun(): {
  askToRun: <R extends PipelineRequest>(
    request: R,
    project: Project | null | undefined,
    start: (request: R) => unknown,
  ) => void;
  dialog: ReactNode;
} {
  const { ask, dialog } = useQuestion();
  return {
    askToRun(request, project, start) {
      const question = project && replacedByRun(request, project);
      ask(question, (isOther) =>
        start({
          ...request,
          overwrite: undefined,
          ...(isOther ? { resume: true } : question?.agreed),
        }),
      );
    },
    dialog,
  };
}
