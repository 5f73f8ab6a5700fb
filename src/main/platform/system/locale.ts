import { spawnSync } from "node:child_process";

/**
 * The data folder's name is Chinese. Without a UTF-8 locale the engine can't keep its files there
 * and draws a few frames a second, and dialogs show question marks. The same where the locale has such
 * a name but isn't installed: the system itself tells.
 */
export function ensureUtf8Locale(env: NodeJS.ProcessEnv): void {
  const { stdout } = spawnSync("locale", ["charmap"], { env, encoding: "utf8" });
  const inUse = stdout || env.LC_ALL || env.LC_CTYPE || env.LANG || "";
  if (!/utf-?8/i.test(inUse)) env.LC_ALL = "C.UTF-8";
}
