import type { ReactNode } from "react";
import { useAskToRun } from "../../stores/pipelines/useAskToRun.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { type PlanRequest, startRun } from "./planRun.ts";
import { settleSynopsis } from "./synopsisEdit.ts";

/** Has a plan made, after the creator has agreed to what it takes the place of. */
export function useAskToPlan(): {
  askToPlan: (request: PlanRequest) => Promise<void>;
  dialog: ReactNode;
} {
  const { askToRun, dialog } = useAskToRun();

  async function askToPlan(request: PlanRequest) {
    // What is being typed counts among what stands there.
    if (!(await settleSynopsis())) return;
    const stored = await useProjects.getState().loadDetail(request.projectId, true);
    askToRun(request, stored, startRun);
  }

  return { askToPlan, dialog };
}
