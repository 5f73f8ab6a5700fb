import { handle } from "../../base/handlers.ts";
import { onQuit } from "../../base/quit.ts";
import { testProvider } from "../models/connectionCheck.ts";
import { PROVIDER_PRESETS } from "./providerPresets.ts";
import { flushSettingsNow, getSettings, setSettings } from "./settings.ts";

export function registerSettingsIpc(): void {
  handle("settings", {
    get: getSettings,
    set: setSettings,
    listPresets: () => [...PROVIDER_PRESETS],
    testProvider,
  });
  onQuit(flushSettingsNow);
}
