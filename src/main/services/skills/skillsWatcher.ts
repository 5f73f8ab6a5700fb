import { existsSync } from "node:fs";
import { type FSWatcher, watch } from "chokidar";
import { pushToRenderer } from "../../base/push.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";
import { currentSkillsDir } from "./skillsFolder.ts";

const PAUSE_MS = 500;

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
  memory.watcher = watch(folder, { ignoreInitial: true })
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
