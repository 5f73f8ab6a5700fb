import { create } from "zustand";
import type { DirectorKeyframe } from "../../../../shared/types/workspace.ts";
import { onProjectRemoved } from "../../stores/projects/projects.ts";

interface RemovedKeyframe {
  keyframe: DirectorKeyframe;
  /** Where it stood. */
  index: number;
}

/** Deleting asks nothing: by work, the newest last, what was deleted until the program ends. */
export const useRemovedKeyframes = create<Record<string, readonly RemovedKeyframe[]>>(() => ({}));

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

export function forgetRemoved(projectId: string): void {
  useRemovedKeyframes.setState(({ [projectId]: _, ...others }) => others, true);
}

onProjectRemoved(forgetRemoved);
