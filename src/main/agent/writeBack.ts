import { setTimeout as pause } from "node:timers/promises";
import { applyPatch } from "../../shared/patch.ts";
import type { Project } from "../../shared/types/project.ts";
import { DiskRefusal } from "../base/files.ts";
import { changeProject } from "../services/projects/projects.ts";
import type { Send } from "./run.ts";

const RETRY_MS = 1000;
const CANCELLED_PATIENCE_MS = 5000;

/**
 * Lays a run's own change over the project as it is now: while the model was working, the creator
 * went on typing. `change` gets the fresh project and answers with a patch and whatever else the
 * caller wants to know. Nothing may wait between the read and the write. What the disk refuses was
 * paid for: the run waits until it is stored, and a cancelled one for a few seconds.
 */
export async function writeToProject<C extends { patch: Partial<Project> }>(
  projectId: string,
  send: Send,
  signal: AbortSignal,
  change: (fresh: Project) => C,
): Promise<C> {
  let giveUpAt = Number.POSITIVE_INFINITY;
  for (;;) {
    try {
      const last: { made?: C } = {};
      await changeProject(projectId, (fresh) => {
        last.made = change(fresh);
        return applyPatch(fresh, last.made.patch);
      });
      if (last.made) return last.made;
    } catch (error) {
      if (signal.aborted) giveUpAt = Math.min(giveUpAt, performance.now() + CANCELLED_PATIENCE_MS);
      if (!(error instanceof DiskRefusal) || performance.now() >= giveUpAt) throw error;
      send("generating", 0, "写好的内容还没有存上", {
        detail: `${error.message}写好的内容还在，能存时会自动存上。`,
        level: "warn",
      });
    }
    await pause(RETRY_MS);
  }
}
