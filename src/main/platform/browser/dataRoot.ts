import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { BRAND } from "../../../shared/brand.ts";

/** The user's data folder of this application. */
export function dataRoot(os: NodeJS.Platform, env: NodeJS.ProcessEnv): string {
  if (env.INKWREN_DATA_DIR) return resolve(env.INKWREN_DATA_DIR);
  return join(applicationData(os, env), BRAND.productName);
}

function applicationData(os: NodeJS.Platform, env: NodeJS.ProcessEnv): string {
  if (os === "win32") return env.APPDATA || join(homedir(), "AppData", "Roaming");
  if (os === "darwin") return join(homedir(), "Library", "Application Support");
  return env.XDG_CONFIG_HOME || join(homedir(), ".config");
}
