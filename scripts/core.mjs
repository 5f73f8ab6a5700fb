/** The core runs in this very process, so that signals and exit codes are its own. */
export async function runCore() {
  // Who ends npm ends only the shell in between, and means the application.
  const shell = process.ppid;
  const watch = setInterval(() => {
    if (process.ppid !== shell) process.kill(process.pid, "SIGTERM");
  }, 500);
  watch.unref();
  await import(new URL("../dist/main/main.js", import.meta.url).href);
}
