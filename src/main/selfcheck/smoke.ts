import { randomBytes } from "node:crypto";
import { homedir } from "node:os";
import { isSwitchedOn } from "../base/isSwitchedOn.ts";
import { startCore } from "../core.ts";
import { dataRoot } from "../platform/browser/dataRoot.ts";
import { StartError } from "../platform/browser/startError.ts";
import { headlessPlatform } from "../platform/headless.ts";
import { trustSystemCertificates } from "../platform/system/certificates.ts";
import { followProxies } from "../platform/system/proxy.ts";
import { check, report } from "./check.ts";
import { copyOfData } from "./dataCopy.ts";
import { accountSmoke } from "./suites/account.ts";
import { basicSmoke } from "./suites/basic.ts";
import { v31Smoke } from "./suites/creatorTools.ts";
import { doubaoSmoke } from "./suites/doubao.ts";
import { marketInstallSmoke } from "./suites/marketInstall.ts";
import { officialSmoke } from "./suites/official.ts";
import { pipelineSmoke } from "./suites/pipeline.ts";

/** In the order in which they run; a suite runs when its variable is "1". */
const OPTIONAL_SUITES: [variable: string, suite: () => Promise<void>][] = [
  ["TM_SMOKE_INSTALL", marketInstallSmoke],
  ["TM_SMOKE_ACCOUNT", accountSmoke],
  ["TM_SMOKE_DOUBAO", doubaoSmoke],
  ["TM_SMOKE_OFFICIAL", officialSmoke],
  ["TM_SMOKE_V31", v31Smoke],
  ["TM_SMOKE_PIPELINE", pipelineSmoke],
];

/** Examines the core on a copy of the creator's data; answers the exit code. */
export async function main(): Promise<0 | 1> {
  try {
    await followProxies(process.env);
    trustSystemCertificates();
    const core = await startCore({
      ...headlessPlatform({
        userDataDir: await copyOfData(dataRoot(process.platform, process.env)),
        encryptionKey: randomBytes(32),
      }),
      // Where the creator's skills are.
      homeDir: homedir(),
    });
    await runSuites().finally(core.quit);
  } catch (error) {
    if (error instanceof StartError) check("数据文件夹", false, error.message);
    else check("未捕获异常", false, (error instanceof Error && error.stack) || String(error));
  }
  const { text, failed } = report();
  // The process ends right after; a pipe takes its time.
  await new Promise((resolve) => process.stdout.write(text, resolve));
  return failed === 0 ? 0 : 1;
}

async function runSuites(): Promise<void> {
  await basicSmoke();
  for (const [variable, suite] of OPTIONAL_SUITES) {
    if (isSwitchedOn(variable)) await suite();
  }
}
