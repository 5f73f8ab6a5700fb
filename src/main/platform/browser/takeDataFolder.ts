import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { removeWhenFree } from "../../base/files.ts";
import { lockFolder } from "./instanceLock.ts";
import { StartError } from "./startError.ts";

/** A run as another user may have left one of these behind that is no longer ours to write. */
const WRITTEN = ["", "data", "projects", "engine"];

/** Makes the data folder ready for this process alone; false when another one has it. */
export async function takeDataFolder(folder: string): Promise<boolean> {
  try {
    mkdirSync(folder, { recursive: true });
    for (const name of WRITTEN) tryWriting(join(folder, name));
    return await lockFolder(folder);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (!code) throw error;
    throw new StartError(
      `数据文件夹 ${folder} 不能写入（${code}），请检查它的权限，或用环境变量 INKWREN_DATA_DIR 指定另一个文件夹。`,
    );
  }
}

/** A disk may be full: there the program still opens, to show and to save what it can. */
function tryWriting(folder: string): void {
  const file = join(folder, `.writable-${process.pid}`);
  try {
    writeFileSync(file, "");
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (!["ENOENT", "ENOSPC", "EDQUOT"].includes(code)) throw error;
  }
  // A virus scanner may look at it first. If it never lets go, an empty file stays.
  removeWhenFree(file).catch(() => {});
}
