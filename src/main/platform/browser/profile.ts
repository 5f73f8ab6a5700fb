import { existsSync, mkdirSync, readlinkSync, unlinkSync } from "node:fs";
import { homedir, hostname } from "node:os";
import { basename, join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import type { Theme } from "../../../shared/types/settings.ts";
import { readJsonFile, writeFileAtomic } from "../../base/files.ts";
import { isFromSnap } from "./findBrowser.ts";

const COLOR_SCHEME: Record<Theme, number> = { light: 1, dark: 2 };
const ALLOW = 1;

/** What the engine's settings pages would hold: a quiet frame around one application. */
const FIRST_PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { enable_spellchecking: false },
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
export function prepareProfile(browser: string, dataRoot: string, theme: Theme): string {
  const folder = profileFolder(browser, dataRoot);
  removeForeignLock(folder);
  removeVisits(folder);
  const path = join(folder, "Default", "Preferences");
  const preferences = readPreferences(path);
  const scheme = COLOR_SCHEME[theme];
  if (preferences.browser?.theme?.color_scheme2 !== scheme) {
    const frame = { ...preferences.browser?.theme, color_scheme: scheme, color_scheme2: scheme };
    const browserPreferences = { ...preferences.browser, theme: frame };
    try {
      mkdirSync(join(folder, "Default"), { recursive: true });
      writeFileAtomic(path, JSON.stringify({ ...preferences, browser: browserPreferences }));
    } catch (error) {
      // On a full disk the window opens all the same, with another frame.
      console.error("[engine]", error);
    }
  }
  return folder;
}

/**
 * The engine's own lock names host and process. After a crash and a change of the host's name it
 * would ask about another computer; but whoever starts an engine here has the data folder.
 */
function removeForeignLock(profile: string): void {
  const lock = join(profile, "SingletonLock");
  try {
    const holder = readlinkSync(lock);
    if (holder.slice(0, holder.lastIndexOf("-")) !== hostname()) unlinkSync(lock);
  } catch {
    // There is none.
  }
}

/**
 * An older engine than the last one would cover the window with a complaint about these two. They hold
 * nothing of the creator's.
 */
function removeVisits(profile: string): void {
  for (const name of ["History", "Web Data"]) {
    for (const file of [name, `${name}-journal`]) {
      try {
        unlinkSync(join(profile, "Default", file));
      } catch {
        // There is none, or the engine of a run that was killed is still closing.
      }
    }
  }
}

interface Preferences {
  browser?: { theme?: { color_scheme2?: number } };
}

function readPreferences(path: string): Preferences {
  const file = readJsonFile(path);
  const isReadable = file.state === "read" && isRecord(file.value);
  return (isReadable ? file.value : FIRST_PREFERENCES) as Preferences;
}

function profileFolder(browser: string, dataRoot: string): string {
  const startsSnap = basename(browser) === "chromium-browser" && existsSync("/snap/bin/chromium");
  if (!startsSnap && !isFromSnap(browser)) return join(dataRoot, "engine");
  // A browser from the snap store may write to no hidden folder, and the data root is in one.
  const name = `inkwren${dataRoot.replace(/[^\p{L}\p{N}]+/gu, "-")}`;
  return join(homedir(), "snap/chromium/common", name);
}
