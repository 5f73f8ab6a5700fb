import { BRAND } from "../shared/brand.ts";
import { dataRoot } from "./platform/browser/dataRoot.ts";
import { openDesktop } from "./platform/browser/desktop.ts";
import { StartError } from "./platform/browser/startError.ts";
import { takeDataFolder } from "./platform/browser/takeDataFolder.ts";
import { trustSystemCertificates } from "./platform/system/certificates.ts";
import { followProxies } from "./platform/system/proxy.ts";

let exitCode = 0;
let quit: () => unknown = () => process.exit(exitCode);

async function run(): Promise<void> {
  if (process.env.TM_SMOKE === "1") throw new StartError("自检功能还没有开放。");
  const userDataDir = dataRoot(process.platform, process.env);
  if (!(await takeDataFolder(userDataDir))) {
    console.log(`${BRAND.nameZh}已经在运行。`);
    return;
  }
  // The engine starts while the core is still being read.
  const [desktop, { startCore }] = await Promise.all([
    openDesktop(userDataDir),
    import("./core.ts"),
    followProxies(process.env),
  ]);
  const core = await startCore(desktop.platform);
  quit = core.quit;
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
  await run();
} catch (error) {
  console.error(error instanceof StartError ? error.message : error);
  exitCode = 1;
}
process.exit(exitCode);
