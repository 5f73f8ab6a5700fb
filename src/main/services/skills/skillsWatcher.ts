import { existsSync, lstatSync } from "node:fs";
import { join, relative, sep } from "node:path";
import { type FSWatcher, watch } from "chokidar";
import { pushToRenderer } from "../../base/push.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";
import { currentSkillsDir, SKILL_FILE } from "./skillsFolder.ts";

const PAUSE_MS = 500;
const BULKY = new Set([".git", "node_modules"]);

const state = runState(() => ({
  watcher: undefined as FSWatcher | undefined,
  timer: undefined as NodeJS.Timeout | undefined,
}));

export function notifySkillsChanged(): void {
  pushToRenderer("skillsChanged", undefined);
}

/** Tells the window of changes made outside the program, once they have paused. */
export function ensureSkillsWatcher(): void {
  const memory = state();
  const folder = currentSkillsDir();
  if (memory.watcher || !existsSync(folder)) return;
  memory.watcher = watch(folder, {
    ignoreInitial: true,
    ignored: (path) => !isWatched(folder, path),
  })
    .on("all", () => {
      clearTimeout(memory.timer);
      memory.timer = setTimeout(notifySkillsChanged, PAUSE_MS);
    })
    .on("error", (error) => {
      console.error("[skills] 监听技能目录失败:", error);
      void memory.watcher?.close();
    });
  onQuit(() => {
    clearTimeout(memory.timer);
    return memory.watcher?.close();
  });
}

/** A link may lead to a whole repository: behind it only that counts which the list of skills shows. */
function isWatched(folder: string, path: string): boolean {
  const names = relative(folder, path).split(sep);
  if (names.some((name) => BULKY.has(name))) return false;
  const skillDepth = names[0]?.startsWith("@") ? 2 : 1;
  const isShown =
    names.length <= skillDepth ||
    (names.length === skillDepth + 1 && names[skillDepth] === SKILL_FILE);
  return isShown || !names.slice(1).some((_, n) => isLink(join(folder, ...names.slice(0, n + 1))));
}

function isLink(path: string): boolean {
  try {
    return lstatSync(path).isSymbolicLink();
  } catch {
    // What has just gone leads nowhere.
    return false;
  }
}
