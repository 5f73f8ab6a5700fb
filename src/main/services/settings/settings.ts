import { existsSync } from "node:fs";
import { join } from "node:path";
import { applyPatch } from "../../../shared/patch.ts";
import { readAs } from "../../../shared/shape.ts";
import { type AppSettings, appSettings } from "../../../shared/types/settings.ts";
import { platform } from "../../base/currentPlatform.ts";
import { runState } from "../../base/runState.ts";
import { createStore } from "../../base/store.ts";
import { withOwnIds } from "./channelIds.ts";
import { PROVIDER_PRESETS } from "./providerPresets.ts";
import { forgetReplacedKeys, type Keyring, openKeys, sealKeys } from "./settingsKeys.ts";

const keyring = runState((): Keyring => new Map());

const store = createStore({
  name: "settings.json",
  title: "设置",
  shape: appSettings,
  open: (stored) => {
    const settings = { ...stored };
    if (isLeftBehind(settings.skillsDir)) settings.skillsDir = "";
    return normalize(openKeys(withOwnIds(settings), keyring()));
  },
  close: (settings) => sealKeys(withChosenFolder(settings), keyring()),
  delayMs: 300,
  secretFields: ["apiKey", "capcutApiKey"],
});

/** The record in memory, keys in plain text. Read only: changes go through `setSettings`. */
export function getSettingsSync(): AppSettings {
  return store.get();
}

export async function getSettings(): Promise<AppSettings> {
  return store.get();
}

/**
 * Each field of the patch replaces the stored one whole, lists included. A patch made from what is
 * there is a function: the file may be readable only later, and then it runs again.
 */
export function setSettings(
  patch: Partial<AppSettings> | ((settings: AppSettings) => Partial<AppSettings>),
): AppSettings {
  return store.changeSoon((settings) =>
    withPatch(settings, patch instanceof Function ? patch(settings) : patch),
  );
}

/** The same for what the creator saves: it counts once the disk has it. */
export function saveSettings(patch: Partial<AppSettings>): AppSettings {
  const known = [...keyring()];
  try {
    return store.change("fail", (settings) => withPatch(settings, patch));
  } catch (error) {
    for (const [name, key] of known) keyring().set(name, key);
    throw error;
  }
}

/**
 * For what happens at each start: the file may be an old one, and the newer one of another computer still on
 * its way. Written now, the old one would win.
 */
export function noteInSettings(patch: Partial<AppSettings>): void {
  store.changeInMemory((settings) => withPatch(settings, patch));
}

export async function flushSettingsNow(): Promise<void> {
  store.writeNow();
}

function withPatch(settings: AppSettings, patch: Partial<AppSettings>): AppSettings {
  const changed = withOwnIds(applyPatch(settings, patch));
  forgetReplacedKeys({ ...changed }, keyring());
  return normalize({ ...changed });
}

function normalize(input: Record<string, unknown>): AppSettings {
  const settings = readAs(appSettings, input)?.value as AppSettings;
  return ensureDefaultProvider({ ...settings, skillsDir: settings.skillsDir || defaultFolder() });
}

const defaultFolder = () => join(platform().homeDir, ".agents", "skills");

/** The default of another home folder, from which the data folder was moved: nobody chose it. */
function isLeftBehind(skillsDir = ""): boolean {
  return /[\\/]\.agents[\\/]skills$/.test(skillsDir) && !existsSync(skillsDir);
}

/** The default isn't written down: it follows the home folder. */
function withChosenFolder(settings: AppSettings): AppSettings {
  return settings.skillsDir === defaultFolder() ? { ...settings, skillsDir: "" } : settings;
}

/** Without any channel the maker's gateway is the one in use. */
function ensureDefaultProvider(settings: AppSettings): AppSettings {
  const preset = PROVIDER_PRESETS.find(({ isDefault }) => isDefault);
  if (settings.providers.length > 0 || !preset) return settings;
  const { id, label, baseUrl, models } = preset;
  return {
    ...settings,
    providers: [
      { id, label, baseUrl, apiKey: "", models: [...models], enabled: true, isCustom: false },
    ],
    activeProviderId: id,
    activeModel: models[0] ?? null,
  };
}
