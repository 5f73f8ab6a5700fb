import type { DirectorKeyframe } from "../../../../shared/types/workspace.ts";
import { keptByWork } from "../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../stores/typed/keepTyped.ts";

interface RemovedKeyframe {
  keyframe: DirectorKeyframe;
  /** Where it stood. */
  index: number;
}

/** So many of each work are still there after a restart. */
const KEPT = 5;

/** Deleting asks nothing: by work, what was deleted, the newest last. */
export const useRemovedKeyframes = keptByWork<readonly RemovedKeyframe[]>();

keepTyped(
  "removedKeyframes",
  useRemovedKeyframes,
  (works) =>
    Object.fromEntries(Object.entries(works).map(([id, removed]) => [id, removed.slice(-KEPT)])),
  [],
);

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
