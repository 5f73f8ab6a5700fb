import type { PipelineKind } from "../../../../shared/types/pipeline.ts";
import { parseHash } from "../../shell/router.ts";
import { startRun } from "./workbenchActions.ts";

type RunTarget = (
  kind: PipelineKind,
  targetId: string,
  projectId?: string | null,
  model?: string,
) => Promise<string | null>;

/** Starts a run from outside the generation panel; its card there has no label of its own. */
export function useGenPanel(): { run: RunTarget } {
  return {
    run: async (kind, targetId, projectId = findProjectIdFor(), model) =>
      projectId ? startRun({ kind, projectId, targetId, ...(model && { model }) }, "") : null,
  };
}

/** The project that the workbench's address names. */
function findProjectIdFor(): string | null {
  const { page, params } = parseHash(location.hash);
  return (page === "workbench" && params[0]) || null;
}
