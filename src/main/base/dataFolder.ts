import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { platform } from "./currentPlatform.ts";

export function getUserDataDir(): string {
  return platform().userDataDir;
}

function folder(name: string): string {
  const path = join(getUserDataDir(), name);
  mkdirSync(path, { recursive: true });
  return path;
}

export function getDataDir(): string {
  return folder("data");
}

export function getProjectsDir(): string {
  return folder("projects");
}

export function getSettingsFile(): string {
  return join(getDataDir(), "settings.json");
}

export function getSessionsFile(): string {
  return join(getDataDir(), "sessions.json");
}
