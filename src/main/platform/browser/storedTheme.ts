import { join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import type { Theme } from "../../../shared/types/settings.ts";
import { readJsonFile } from "../../base/files.ts";

/** The theme of the last run: the engine's window shows before the core has read the settings. */
export function storedTheme(userDataDir: string): Theme {
  const file = readJsonFile(join(userDataDir, "data", "settings.json"));
  const settings = file.state === "read" && isRecord(file.value) ? file.value : {};
  return settings.theme === "light" ? "light" : "dark";
}
