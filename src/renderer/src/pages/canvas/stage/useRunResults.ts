import { useEffect } from "react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { onPipelineEvent } from "../../../stores/ui/ui.ts";
import { freeStage } from "./freeStage.ts";
import { isInGesture } from "./gestures.ts";
import { useStage } from "./useStage.ts";

/** At once, or when the gesture that is going on is over. Answers how to give it up. */
function afterGesture(act: () => void): () => void {
  if (!isInGesture()) {
    act();
    return () => {};
  }
  const stop = useStage.subscribe(() => {
    if (isInGesture()) return;
    stop();
    // What ends the gesture has its own last changes to make.
    queueMicrotask(act);
  });
  return stop;
}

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
