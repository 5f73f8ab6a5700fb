import { useEffect } from "react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { onPipelineEvent } from "../../../stores/ui/ui.ts";
import { freeStage } from "./freeStage.ts";
import { afterGesture } from "./gestures.ts";

/** When a run ends, the open canvas shows what it made. */
export function useRunResults(projectId: string): void {
  useEffect(() => {
    let isLeft = false;
    let giveUp = () => {};
    async function showCards(): Promise<void> {
      // Runs that the chat has started don't say for which work.
      const project = await useProjects.getState().loadDetail(projectId, true);
      if (!project || isLeft) return;
      giveUp();
      giveUp = afterGesture(() => useCanvas.getState().projectStored(project, freeStage()));
    }
    const stop = onPipelineEvent(({ stage }) => {
      if (stage === "done" || stage === "error") void showCards();
    });
    return () => {
      isLeft = true;
      giveUp();
      stop();
    };
  }, [projectId]);
}
