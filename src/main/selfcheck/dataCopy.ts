import { constants, mkdtempSync, rmSync } from "node:fs";
import { copyFile, mkdir, readdir, stat } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** The works and the settings of a data folder, in a folder that goes when the process ends. */
export async function copyOfData(dataRoot: string): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), "inkwren-selfcheck-"));
  process.once("exit", () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
  for (const name of ["data", "projects"]) await copy(join(dataRoot, name), join(folder, name));
  return folder;
}

async function copy(from: string, to: string): Promise<void> {
  try {
    if ((await stat(from)).isDirectory()) {
      await mkdir(to);
      for (const name of await readdir(from)) await copy(join(from, name), join(to, name));
    } else {
      await copyFile(from, to, constants.COPYFILE_FICLONE);
    }
  } catch (error) {
    // An open window goes on writing, and takes files away meanwhile.
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
  }
}
