import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { Theme } from "../../../shared/types/settings.ts";

/** The theme of the last run: the engine's window shows before the core has read the settings. */
export function storedTheme(userDataDir: string): Theme {
  try {
    const text = readFileSync(join(userDataDir, "data", "settings.json"), "utf8");
    return JSON.parse(text).theme === "light" ? "light" : "dark";
  } catch {
    // No settings yet, or unreadable ones, which the core reports.
    return "dark";
  }
}
