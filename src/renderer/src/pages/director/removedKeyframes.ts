import type { DirectorKeyframe } from "../../../../shared/types/workspace.ts";
import { keptByWork } from "../../stores/projects/keptByWork.ts";

interface RemovedKeyframe {
  keyframe: DirectorKeyframe;
  /** Where it stood. */
  index: number;
}

/** Deleting asks nothing: by work, what was deleted, the newest last. */
export const useRemovedKeyframes = keptByWork<readonly RemovedKeyframe[]>();

export function keepRemoved(projectId: string, removed: RemovedKeyframe): void {
  useRemovedKeyframes.setState((works) => ({
    [projectId]: [...(works[projectId] ?? []), removed],
  }));
}

/** The newest one, which isn't kept any longer. */
export function takeRemoved(projectId: string): RemovedKeyframe | undefined {
  const removed = useRemovedKeyframes.getState()[projectId] ?? [];
  useRemovedKeyframes.setState({ [projectId]: removed.slice(0, -1) });
  return removed.at(-1);
}
