/*
 * Runs either the self-check or the desktop with its core, then ends the process with the exit
 * code gathered on the way. Signals and uncaught errors go through one replaceable function, which
 * exits at once until the core is there and afterwards asks the core to end. Closing follows a
 * fixed order: the core ends first, then the engine.
 */
import { BRAND } from "../shared/brand.ts";
import { isSwitchedOn } from "./base/isSwitchedOn.ts";
import { dataRoot } from "./platform/browser/dataRoot.ts";
import { openDesktop } from "./platform/browser/desktop.ts";
import { StartError } from "./platform/browser/startError.ts";
import { takeDataFolder } from "./platform/browser/takeDataFolder.ts";
import { followProxies } from "./platform/system/proxy.ts";

let exitCode = 0;
let quit: () => unknown = () => process.exit(exitCode);

/** The self-check takes the place of the whole start. */
async function runSmokeIfRequested(): Promise<boolean> {
  if (!isSwitchedOn("TM_SMOKE")) return false;
  // One that is interrupted hasn't passed.
  exitCode = 1;
  const { main } = await import("./selfcheck/smoke.ts");
  exitCode = await main();
  return true;
}

async function run(): Promise<void> {
  const userDataDir = dataRoot(process.platform, process.env);
  const letNextWait = await takeDataFolder(userDataDir);
  // Nothing to call means that the folder is taken; the second start ends with exit code 0.
  if (!letNextWait) {
    console.log(`${BRAND.nameZh}已经在运行。`);
    return;
  }
  // The engine starts while the core is still being read.
  const [desktop, { startCore }, { trustSystemCertificates }] = await Promise.all([
    openDesktop(userDataDir),
    import("./core.ts"),
    import("./platform/system/certificates.ts"),
    followProxies(process.env),
  ]);
  void desktop.windowClosed.then(letNextWait);
  const core = await startCore(desktop.platform);
  // From here on a signal no longer cuts the process off: the core ends, and the lines below still
  // close the engine.
  quit = () => {
    letNextWait();
    core.quit();
  };
  trustSystemCertificates();
  await core.ended;
  await desktop.end();
}

for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => quit());
process.on("unhandledRejection", (error) => console.error(error));
process.on("uncaughtException", (error) => {
  console.error(error);
  exitCode = 1;
  quit();
});

try {
  if (!(await runSmokeIfRequested())) await run();
} catch (error) {
  // A StartError is meant for the user, so it is shown without its stack.
  console.error(error instanceof StartError ? error.message : error);
  exitCode = 1;
}
// Exits explicitly, as open handles could keep the process alive.
process.exit(exitCode);
