import { type ChildProcess, execFile } from "node:child_process";
import { promisify } from "node:util";
import { platform } from "../../base/currentPlatform.ts";
import { waitAtMost } from "../../base/waitAtMost.ts";

const PATIENCE_MS = 2000;

/** What `spawn` needs, so that `endTree` reaches the children of the process too. */
export function asTree(): { detached: boolean; windowsHide: boolean } {
  return { detached: platform().os !== "win32", windowsHide: true };
}

/** Ends a process with all that it started. Those that don't listen are killed; `ended` tells when
 * nobody holds its output any more. */
export async function endTree({ pid }: ChildProcess, ended: Promise<void>): Promise<void> {
  if (pid === undefined) return;
  if (platform().os === "win32") {
    // It fails when the process is gone already.
    await promisify(execFile)("taskkill", ["/pid", String(pid), "/t", "/f"]).catch(() => {});
  } else {
    signalGroup(pid, "SIGTERM");
  }
  await waitAtMost(PATIENCE_MS, ended);
  if (platform().os !== "win32") signalGroup(pid, "SIGKILL");
}

function signalGroup(leader: number, signal: NodeJS.Signals): void {
  try {
    process.kill(-leader, signal);
  } catch {
    // Nobody is left.
  }
}
