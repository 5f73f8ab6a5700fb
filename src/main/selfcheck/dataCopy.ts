import { constants, existsSync, mkdtempSync, rmSync } from "node:fs";
import { access, copyFile, mkdir, readdir, rm, stat } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { StartError } from "../platform/browser/startError.ts";

const PREFIX = join(tmpdir(), "inkwren-selfcheck-");
/** No self-check takes as long. */
const LEFT_BEHIND_MS = 3_600_000;

/** The works and the settings of a data folder, in a folder that goes when the process ends. */
export async function copyOfData(dataRoot: string): Promise<string> {
  try {
    const nearest = nearestFolder(dataRoot);
    // A file can be written, but isn't a folder.
    await readdir(nearest);
    await access(nearest, constants.W_OK);
    await removeLeftCopies();
    const folder = mkdtempSync(PREFIX);
    process.once("exit", () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
    for (const name of ["data", "projects"]) await copy(join(dataRoot, name), join(folder, name));
    return folder;
  } catch (error) {
    throw refusal(error);
  }
}

/** The first start makes the data folder in the nearest one that is there. */
function nearestFolder(path: string): string {
  const parent = dirname(path);
  return existsSync(path) || parent === path ? path : nearestFolder(parent);
}

function refusal(error: unknown): unknown {
  const { code, path } = error as NodeJS.ErrnoException;
  if (!code) return error;
  const isFull = ["ENOSPC", "EDQUOT"].includes(code);
  if (isFull) return new StartError(`临时文件夹 ${tmpdir()} 放不下作品的副本，请先清出一些空间。`);
  return new StartError(`${path} 不能读取或写入（${code}），请检查它的权限。`);
}

/** A self-check that was killed couldn't remove its copy. */
async function removeLeftCopies(): Promise<void> {
  for (const name of await readdir(tmpdir())) {
    const path = join(tmpdir(), name);
    if (!path.startsWith(PREFIX)) continue;
    try {
      const { mtimeMs } = await stat(path);
      if (Date.now() - mtimeMs > LEFT_BEHIND_MS) await rm(path, { recursive: true });
    } catch {
      // Another user's, or another self-check removes it too.
    }
  }
}

async function copy(from: string, to: string): Promise<void> {
  try {
    if ((await stat(from)).isDirectory()) {
      await access(from, constants.W_OK);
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
