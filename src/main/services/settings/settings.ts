import { join } from "node:path";
import { BRAND } from "../../../shared/brand.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import { applyPatch } from "../../../shared/patch.ts";
import type { AppSettings } from "../../../shared/types/settings.ts";
import { platform } from "../../base/currentPlatform.ts";
import { getSettingsFile } from "../../base/dataFolder.ts";
import { delayedWrite, storeFile } from "../../base/files.ts";
import { runState } from "../../base/runState.ts";
import { completeChannels, withOwnIds } from "./completeChannels.ts";
import { PROVIDER_PRESETS } from "./providerPresets.ts";
import { forgetReplacedKeys, type Keyring, openKeys, sealKeys } from "./settingsKeys.ts";

export const DEFAULT_UPDATE_FEED = `${BRAND.siteUrl}/api/updates/latest.json`;
export const DEFAULT_STYLE_FEED = `${BRAND.siteUrl}/api/styles`;

const WRITE_DELAY_MS = 300;

const state = runState(() => ({
  settings: null as AppSettings | null,
  keyring: new Map() as Keyring,
  file: storeFile(getSettingsFile, isRecord, "[store] settings 写入失败:"),
  write: delayedWrite(WRITE_DELAY_MS, writeSettings),
}));

/** The record in memory, keys in plain text. Read only: changes go through `setSettings`. */
export function getSettingsSync(): AppSettings {
  const memory = state();
  if (!memory.settings) {
    memory.settings = normalize(openKeys(withOwnIds(memory.file.read() ?? {}), memory.keyring));
  }
  return memory.settings;
}

export async function getSettings(): Promise<AppSettings> {
  return getSettingsSync();
}

/** Each field of the patch replaces the stored one whole, lists included. */
export function setSettings(patch: Partial<AppSettings>): AppSettings {
  const changed = withOwnIds(applyPatch(getSettingsSync(), patch));
  const memory = state();
  forgetReplacedKeys({ ...changed }, memory.keyring);
  memory.settings = normalize({ ...changed });
  memory.write.schedule();
  return memory.settings;
}

export const patchSettings = setSettings;

export async function flushSettingsNow(): Promise<void> {
  state().write.now();
}

function writeSettings(): void {
  const { settings, keyring, file } = state();
  if (settings) file.write(sealKeys(settings, keyring));
}

function defaultSettings(): AppSettings {
  return {
    providers: [],
    activeProviderId: null,
    activeModel: null,
    skillsDir: join(platform().homeDir, ".agents", "skills"),
    theme: "dark",
    streaming: true,
    temperature: 0.7,
    maxTokens: 4096,
    disabledSkills: [],
    updateFeedUrl: DEFAULT_UPDATE_FEED,
    styleFeedUrl: DEFAULT_STYLE_FEED,
  };
}

function normalize(input: Record<string, unknown>): AppSettings {
  const defaults = defaultSettings();
  const { providers, disabledSkills, skillsDir } = input;
  return ensureDefaultProvider({
    ...defaults,
    ...input,
    providers: completeChannels(providers),
    disabledSkills: Array.isArray(disabledSkills) ? disabledSkills : [],
    skillsDir: typeof skillsDir === "string" && skillsDir ? skillsDir : defaults.skillsDir,
  });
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
