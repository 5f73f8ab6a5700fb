// Each state of the sources is built into a folder of its own, so that a running program keeps its files.
import { createHash } from "node:crypto";
import {
  cpSync,
  existsSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));
const BUILDS = join(ROOT, "dist");
const SOURCES = [
  "src",
  "scripts/build.mjs",
  "scripts/demoServer.ts",
  "vite.config.ts",
  "package-lock.json",
];

/** @param {string} path @returns {string[]} */
function filesUnder(path) {
  const info = statSync(join(ROOT, path), { throwIfNoEntry: false });
  if (!info) return [];
  if (!info.isDirectory()) return [`${path} ${info.size} ${info.mtimeMs}`];
  return readdirSync(join(ROOT, path))
    .filter((name) => !/\.test\.tsx?$/.test(name))
    .flatMap((name) => filesUnder(`${path}/${name}`));
}

/**
 * On Windows Node ends without a word when it copies a folder in one go whose path has Chinese letters: with a
 * filter it goes from file to file.
 * @param {string} from @param {string} to
 */
export function copyFolder(from, to) {
  cpSync(from, to, { recursive: true, filter: () => true });
}

/** Where the program lies that is made of the present sources, by their names, sizes and times. */
export function presentBuild() {
  const files = SOURCES.flatMap(filesUnder).join("\n");
  return join(BUILDS, createHash("sha256").update(files).digest("hex").slice(0, 16));
}

/** Keeps a build for as long as this process runs; false when there is none. @param {string} build */
export function takeBuild(build) {
  if (!existsSync(build)) return false;
  const mark = join(build, `user.${process.pid}`);
  try {
    writeFileSync(mark, "");
  } catch {
    // It was removed just now, or isn't this user's to write to, and runs all the same.
    return existsSync(build);
  }
  process.once("exit", () => rmSync(mark, { force: true }));
  return true;
}

/** Marks of users, and folders being made or removed, end with a process id. @param {string} name */
function isOfRunning(name) {
  const id = /\.(\d+)$/.exec(name)?.[1];
  try {
    return id !== undefined && process.kill(Number(id), 0);
  } catch (error) {
    // Another user's process.
    return /** @type {NodeJS.ErrnoException} */ (error).code === "EPERM";
  }
}

/** Removes every build that no process runs, but for the present one. @param {string} present */
export function removeUnusedBuilds(present) {
  for (const name of readdirSync(BUILDS)) {
    const build = join(BUILDS, name);
    if (build === present || !/^[0-9a-f]{16}(\.\d+)?$/.test(name) || isOfRunning(name)) continue;
    try {
      if (readdirSync(build).some(isOfRunning)) continue;
      // Away at once: a half of it would be taken for a whole build.
      const removed = `${build.replace(/\.\d+$/, "")}.${process.pid}`;
      renameSync(build, removed);
      rmSync(removed, { recursive: true });
    } catch {
      // Another start removes it too, or the system still holds a file of it: the next start tries again.
    }
  }
}
