import { flushSessionsNow } from "./services/sessions.ts";
import { flushSettingsNow } from "./services/settings/settings.ts";

/** Writes what the debounced stores still hold in memory. */
export async function flushAllStores(): Promise<void> {
  flushSessionsNow();
  await flushSettingsNow();
}
