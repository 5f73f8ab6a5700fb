import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { basename, join } from "node:path";

const DARK = 2;
const ALLOW = 1;

/** What the engine's settings pages would hold: a quiet, dark frame around one application. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: {
    enable_spellchecking: false,
    theme: { color_scheme: DARK, color_scheme2: DARK },
  },
  credentials_enable_service: false,
  download_bubble: { partial_view_enabled: false },
  extensions: { theme: { system_theme: 0 } },
  profile: {
    default_content_setting_values: {
      automatic_downloads: ALLOW,
      // Images may come from a service on this machine or beside it.
      local_network: ALLOW,
      local_network_access: ALLOW,
      loopback_network: ALLOW,
    },
  },
  translate: { enabled: false },
};

/** The folder in which the engine keeps the page's storage and its own files. */
export function prepareProfile(browser: string, dataRoot: string): string {
  const folder = profileFolder(browser, dataRoot);
  const preferences = join(folder, "Default", "Preferences");
  if (!existsSync(preferences)) {
    mkdirSync(join(folder, "Default"), { recursive: true });
    writeFileSync(preferences, JSON.stringify(PREFERENCES));
  }
  return folder;
}

function profileFolder(browser: string, dataRoot: string): string {
  const isSnap = browser.startsWith("/snap/") || basename(browser) === "chromium-browser";
  const ownFolder = join(homedir(), "snap/chromium/common");
  // A browser from the snap store may write to no hidden folder but its own.
  if (!isSnap || !existsSync(ownFolder)) return join(dataRoot, "engine");
  return join(ownFolder, `inkwren${dataRoot.replace(/[^\p{L}\p{N}]+/gu, "-")}`);
}
