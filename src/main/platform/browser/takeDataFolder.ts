import { chmodSync, mkdirSync, readdirSync, statSync, unlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { lockFolder } from "./instanceLock.ts";
import { StartError } from "./startError.ts";

/** What the creator wrote lies in them. */
const PRIVATE = ["data", "projects"];
/** A run as another user may have left one of these behind that is no longer ours to write. */
const WRITTEN = ["", ...PRIVATE, "engine"];
const TRIAL = ".writable-";
const GROUP_MAY_WRITE = 0o020;

/** How long a program whose window is closed may take to end. */
const ENDING_PATIENCE_MS = 10_000;
const ENDING_PAUSE_MS = 50;

/**
 * Makes the data folder ready for this process alone; null when another one has it. The function answered
 * is to be called once the window is closed: from then on the next start waits for this process to end.
 */
export async function takeDataFolder(folder: string): Promise<(() => void) | null> {
  try {
    mkdirSync(folder, { recursive: true });
    for (const name of PRIVATE) keepFromOthers(join(folder, name));
    for (const name of WRITTEN) tryWriting(join(folder, name));
    return await takeWhenFree(folder);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (!code) throw error;
    throw new StartError(
      `数据文件夹 ${folder} 不能写入（${code}），请检查它的权限，或用环境变量 INKWREN_DATA_DIR 指定另一个文件夹。`,
    );
  }
}

async function takeWhenFree(folder: string): Promise<(() => void) | null> {
  const windowClosed = await lockFolder(folder, "-window");
  if (!windowClosed) return null;
  const giveUpAt = performance.now() + ENDING_PATIENCE_MS;
  while (!(await lockFolder(folder))) {
    if (performance.now() >= giveUpAt) return null;
    await pause(ENDING_PAUSE_MS);
  }
  return windowClosed;
}

/** A folder in which the group may write is shared on purpose. */
function keepFromOthers(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    if (!(statSync(folder).mode & GROUP_MAY_WRITE)) chmodSync(folder, 0o700);
  } catch {
    // The file system knows no such rights, or the folder belongs to another user.
  }
}

/** A disk may be full: there the program still opens, to show and to save what it can. */
function tryWriting(folder: string): void {
  try {
    writeFileSync(join(folder, TRIAL + process.pid), "");
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (!["ENOENT", "ENOSPC", "EDQUOT"].includes(code)) throw error;
  }
  // A virus scanner may look at it first.
  if (!removeTrials(folder)) process.once("exit", () => removeTrials(folder));
}

/** Those of earlier starts too. Answers whether none is left. */
function removeTrials(folder: string): boolean {
  try {
    const trials = readdirSync(folder).filter((name) => name.startsWith(TRIAL));
    // Some versions of Node 24 take nothing away with rmSync where the path has Chinese letters.
    for (const name of trials) unlinkSync(join(folder, name));
    return true;
  } catch {
    return false;
  }
}
