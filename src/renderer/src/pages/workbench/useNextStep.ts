import { useShallow } from "zustand/react/shallow";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { usePipelines } from "../../stores/pipelines/pipelines.ts";
import { nextStep, type Step } from "./nextStep.ts";

/** `nextStep` for the work as it stands, with the runs that go on there. */
export function useNextStep(project: Project): (chapter: Chapter | null, wanted?: Step) => string {
  const underWay = usePipelines(
    useShallow(({ running }) =>
      Object.values(running).flatMap(({ done, request }) => (done || !request ? [] : [request])),
    ),
  );
  return (chapter, wanted) => nextStep(project, chapter, wanted, underWay);
}
