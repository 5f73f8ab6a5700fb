import { join } from "node:path";
import { pathToFileURL } from "node:url";

/**
 * The core runs in this very process, so that signals and exit codes are its own.
 * @param {string} program
 */
export async function runCore(program) {
  // Who ends npm ends only the shell in between, and means the application.
  const shell = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid !== shell) process.kill(process.pid, "SIGTERM");
  }, 500);
  watch.unref();
  await import(pathToFileURL(join(program, "main/main.js")).href);
}
