/**
 * The data folder's name is Chinese. Without a UTF-8 locale the engine can't keep its files there
 * and draws a few frames a second, and dialogs show question marks.
 */
export function ensureUtf8Locale(env: NodeJS.ProcessEnv): void {
  const locale = env.LC_ALL || env.LC_CTYPE || env.LANG || "";
  if (!/utf-?8/i.test(locale)) env.LC_ALL = "C.UTF-8";
}
