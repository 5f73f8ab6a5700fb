// The two things that are built, and whether their sources changed since.
import { createHash } from "node:crypto";
import { readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));

/** @type {Record<string, string[]>} */
const SOURCES = {
  ui: [
    "src/renderer",
    "src/bridge",
    "src/shared",
    "scripts/build.mjs",
    "vite.config.ts",
    "package-lock.json",
  ],
  main: ["src/main", "src/bridge", "src/shared", "scripts/build.mjs", "package-lock.json"],
};

/** @param {string} path @returns {string[]} */
function filesUnder(path) {
  const info = statSync(join(ROOT, path), { throwIfNoEntry: false });
  if (!info) return [];
  if (!info.isDirectory()) return [`${path} ${info.size} ${info.mtimeMs}`];
  return readdirSync(join(ROOT, path))
    .filter((name) => !/\.test\.tsx?$/.test(name))
    .flatMap((name) => filesUnder(`${path}/${name}`));
}

/** @param {string} target */
const stampFile = (target) => join(ROOT, "dist", `${target}.stamp`);

/** Names, sizes and times of everything the target is made of. @param {string} target */
export function stampOf(target) {
  const files = (SOURCES[target] ?? []).flatMap(filesUnder);
  return createHash("sha256").update(files.join("\n")).digest("hex");
}

/** @param {string} target @param {string} stamp */
export function saveStamp(target, stamp) {
  writeFileSync(stampFile(target), stamp);
}

export function changedTargets() {
  return Object.keys(SOURCES).filter((target) => {
    try {
      return readFileSync(stampFile(target), "utf8") !== stampOf(target);
    } catch {
      return true;
    }
  });
}
