import { readSession, removeSession, writeSession } from "../browser/uiStorage.ts";
import { navigate } from "./router.ts";

/** The parts of the settings that other pages lead to. */
const PARTS = ["connectors", "styles", "extensions"] as const;

export type SettingsFocus = (typeof PARTS)[number];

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
  return PARTS.find((part) => part === focus) ?? null;
}
