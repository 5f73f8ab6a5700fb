import { homedir } from "node:os";
import { join } from "node:path";
import { BRAND } from "../../shared/brand.ts";
import { isRecord } from "../../shared/isRecord.ts";
import type { AppSettings } from "../../shared/types/settings.ts";
import { runState } from "../runState.ts";
import { getSettingsFile } from "./dataFolder.ts";
import { delayedWrite, readJsonFile, setAside, toJson, writeFileAtomic } from "./files.ts";
import { applyPatch } from "./patch.ts";
import { PROVIDER_PRESETS } from "./providerPresets.ts";
import { forgetReplacedKeys, type Keyring, openKeys, sealKeys } from "./settingsKeys.ts";

const WRITE_DELAY_MS = 300;

const state = runState(() => ({
  settings: null as AppSettings | null,
  keyring: new Map() as Keyring,
  fileIsDamaged: false,
  write: delayedWrite(WRITE_DELAY_MS, writeSettings),
}));

/** The record in memory, keys in plain text. Read only: changes go through `setSettings`. */
export function getSettingsSync(): AppSettings {
  const memory = state();
  if (!memory.settings) {
    const file = readJsonFile(getSettingsFile());
    const stored = file.state === "read" && isRecord(file.value) ? file.value : null;
    memory.fileIsDamaged = file.state !== "missing" && !stored;
    memory.settings = normalize(stored ? openKeys(stored, memory.keyring) : {});
  }
  return memory.settings;
}

export async function getSettings(): Promise<AppSettings> {
  return getSettingsSync();
}

/** Each field of the patch replaces the stored one whole, lists included. */
export function setSettings(patch: Partial<AppSettings>): AppSettings {
  const changed = applyPatch(getSettingsSync(), patch);
  const memory = state();
  forgetReplacedKeys({ ...changed }, memory.keyring);
  memory.settings = normalize({ ...changed });
  memory.write.schedule();
  return memory.settings;
}

export const patchSettings = setSettings;

export async function flushSettingsNow(): Promise<void> {
  state().write.cancel();
  writeSettings();
}

function writeSettings(): void {
  const memory = state();
  if (!memory.settings) return;
  try {
    const path = getSettingsFile();
    if (memory.fileIsDamaged) setAside(path);
    memory.fileIsDamaged = false;
    writeFileAtomic(path, toJson(sealKeys(memory.settings, memory.keyring)));
  } catch (error) {
    console.error("[store] settings 写入失败:", error);
  }
}

function defaultSettings(): AppSettings {
  return {
    providers: [],
    activeProviderId: null,
    activeModel: null,
    skillsDir: join(homedir(), ".agents", "skills"),
    theme: "dark",
    streaming: true,
    temperature: 0.7,
    maxTokens: 4096,
    disabledSkills: [],
    updateFeedUrl: `${BRAND.siteUrl}/api/updates/latest.json`,
    styleFeedUrl: `${BRAND.siteUrl}/api/styles`,
  };
}

function normalize(input: Record<string, unknown>): AppSettings {
  const defaults = defaultSettings();
  const { providers, disabledSkills, skillsDir } = input;
  return ensureDefaultProvider({
    ...defaults,
    ...input,
    providers: Array.isArray(providers) ? providers : [],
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
