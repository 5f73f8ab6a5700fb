import { mkdtempSync } from "node:fs";
import { join } from "node:path";
import { getUserDataDir } from "../base/dataFolder.ts";
import { setSettings } from "../services/settings/settings.ts";
import { keepingSettings } from "./keepingSettings.ts";

/** Does work for which an empty folder is the skills folder. */
export function withTemporarySkills(prefix: string, work: () => Promise<void>): Promise<void> {
  return keepingSettings(["skillsDir"], () => {
    setSettings({ skillsDir: mkdtempSync(join(getUserDataDir(), prefix)) });
    return work();
  });
}
