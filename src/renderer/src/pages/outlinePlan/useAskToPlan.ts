import type { ReactNode } from "react";
import { replacedByRun } from "../../stores/pipelines/replacedByRun.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useQuestion } from "../../widgets/useQuestion.tsx";
import { type PlanRequest, startRun } from "./planRun.ts";
import { settleSynopsis } from "./synopsisEdit.ts";

/** Has a plan made, after the creator has agreed to what it takes the place of. */
export function useAskToPlan(): {
  askToPlan: (request: PlanRequest) => Promise<void>;
  dialog: ReactNode;
} {
  const { ask, dialog } = useQuestion();

  async function askToPlan({ overwrite: _, ...request }: PlanRequest) {
    // What is being typed counts among what stands there.
    if (!(await settleSynopsis())) return;
    const stored = await useProjects.getState().loadDetail(request.projectId, true);
    const replaced = stored && replacedByRun(request, stored);
    ask(replaced, () => startRun({ ...request, ...(replaced && { overwrite: true }) }));
  }

  return { askToPlan, dialog };
}
