import { readSession, removeSession, writeSession } from "../browser/uiStorage.ts";
import { navigate } from "./router.ts";

/** The parts of the settings' chat tab that other pages lead to. */
export type SettingsFocus = "connectors" | "styles";

const SETTINGS_FOCUS_KEY = "iw.settings.focus";

/** Opens the settings at one of their parts. */
export function goSettingsSection(focus: SettingsFocus): void {
  writeSession(SETTINGS_FOCUS_KEY, focus);
  navigate("settings");
}

/** The request of the function above. It counts once. */
export function takeSettingsFocus(): SettingsFocus | null {
  const focus = readSession(SETTINGS_FOCUS_KEY);
  if (focus) removeSession(SETTINGS_FOCUS_KEY);
  return focus === "connectors" || focus === "styles" ? focus : null;
}
