import { existsSync, readdirSync } from "node:fs";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { BRAND } from "../../../shared/brand.ts";
import { givenPath } from "./givenPath.ts";

/** The user's data folder of this application. */
export function dataRoot(os: NodeJS.Platform, env: NodeJS.ProcessEnv): string {
  const path = givenPath(env.INKWREN_DATA_DIR);
  if (!path) return join(applicationData(os, env), BRAND.productName);
  // Earlier versions took the value as it stood, and made a folder whose name ends with the blank.
  const places = [env.INKWREN_DATA_DIR ?? "", path, `${path} `].map((place) => resolve(place));
  const [withWorks, another] = new Set(places.filter(holdsWorks));
  // Each way to write the variable then opens what it did before.
  if (another) console.log(`这次打开的是“${withWorks}”里的作品，“${another}”里还有一些。`);
  return withWorks ?? places.find((place) => existsSync(place)) ?? resolve(path);
}

function holdsWorks(folder: string): boolean {
  try {
    return readdirSync(join(folder, "projects")).some((name) => name.endsWith(".json"));
  } catch {
    return false;
  }
}

function applicationData(os: NodeJS.Platform, env: NodeJS.ProcessEnv): string {
  if (os === "win32") return env.APPDATA || join(homedir(), "AppData", "Roaming");
  if (os === "darwin") return join(homedir(), "Library", "Application Support");
  return env.XDG_CONFIG_HOME || join(homedir(), ".config");
}
