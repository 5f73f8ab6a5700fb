import { messageName } from "../../../../shared/contract.ts";
import type { AppSettings } from "../../../../shared/types/settings.ts";
import { readJson, writeJson } from "./storage.ts";

/** The boot page reads the theme from it. */
const KEY = `tm.${messageName("settings.get")}`;

export const DEMO_SKILLS_DIR = "C:\\Users\\demo\\.agents\\skills";

/** Keys are never stored: they last until the page is loaded again. */
const secrets = { channels: new Map<string, string>(), capcut: "" };

function defaultSettings(): AppSettings {
  return {
    providers: [],
    activeProviderId: null,
    activeModel: null,
    skillsDir: DEMO_SKILLS_DIR,
    theme: "dark",
    streaming: true,
    temperature: 0.8,
    maxTokens: 16_384,
    disabledSkills: [],
    updateFeedUrl: "",
    styleFeedUrl: "",
  };
}

export function readSettings(): AppSettings {
  const stored = readJson<Partial<AppSettings> | null>(KEY, null);
  if (!stored) writeSettings(defaultSettings());
  const settings = { ...defaultSettings(), ...stored };
  return {
    ...settings,
    providers: settings.providers.map((channel) => ({
      ...channel,
      apiKey: secrets.channels.get(channel.id) ?? "",
    })),
    ...(settings.capcutApiKey !== undefined && { capcutApiKey: secrets.capcut }),
  };
}

export function writeSettings(settings: AppSettings): void {
  const { providers, capcutApiKey } = settings;
  secrets.channels = new Map(providers.map(({ id, apiKey }) => [id, apiKey]));
  secrets.capcut = capcutApiKey ?? "";
  writeJson(KEY, {
    ...settings,
    providers: providers.map((channel) => ({ ...channel, apiKey: "" })),
    ...(capcutApiKey !== undefined && { capcutApiKey: "" }),
  });
}
