import { drop, type KeptRule, leave } from "../../../../shared/keptRule.ts";
import type { DirectorKeyframe } from "../../../../shared/types/workspace.ts";
import { byWork } from "../../stores/projects/byWork.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";

export interface RemovedKeyframe {
  keyframe: DirectorKeyframe;
  /** Where it stood. */
  index: number;
}

const RULE: KeptRule<RemovedKeyframe> = {
  isOwn: () => true,
  isSame: (a, b) => a.keyframe.id === b.keyframe.id,
};

/** Deleting asks nothing: by work, what was deleted, the newest last. */
export const useRemovedKeyframes = byWork<readonly RemovedKeyframe[]>();

saveTyped("removedKeyframes", useRemovedKeyframes, (works) => works, []);

function change(
  projectId: string,
  edit: (newestFirst: readonly RemovedKeyframe[]) => readonly RemovedKeyframe[],
): void {
  useRemovedKeyframes.setState(({ [projectId]: removed = [] }) => ({
    [projectId]: edit(removed.toReversed()).toReversed(),
  }));
}

export function keepRemoved(projectId: string, removed: RemovedKeyframe): void {
  change(projectId, (kept) => leave(RULE, kept, [removed]));
}

export function dropRemoved(projectId: string, removed: RemovedKeyframe): void {
  change(projectId, (kept) =>
    drop(RULE, kept, kept.find((one) => RULE.isSame(one, removed)) ?? removed),
  );
}
