import type { AppSettings } from "../../shared/types/settings.ts";
import { getSettingsSync, setSettings } from "../services/settings/settings.ts";

/** Does work that changes some settings; the next suite finds them as they were. */
export async function keepingSettings(
  names: (keyof AppSettings)[],
  work: () => Promise<void>,
): Promise<void> {
  const settings = getSettingsSync();
  const before = Object.fromEntries(names.map((name) => [name, settings[name]]));
  try {
    await work();
  } finally {
    setSettings(before);
  }
}
