export interface ProviderConfig {
  id: string;
  label: string;
  baseUrl: string;
  apiKey: string;
  models: string[];
  enabled: boolean;
  isCustom: boolean;
}

export interface ProviderPreset {
  id: string;
  label: string;
  baseUrl: string;
  docsUrl: string;
  models: string[];
  note?: string;
  isDefault?: boolean;
  isGateway?: boolean;
}

export type Theme = "dark" | "light";

export interface AppSettings {
  providers: ProviderConfig[];
  activeProviderId: string | null;
  activeModel: string | null;
  skillsDir: string;
  theme: Theme;
  streaming: boolean;
  temperature: number;
  maxTokens: number;
  /** Each entry is a skill's namespace, "/" and its id. */
  disabledSkills: string[];
  updateFeedUrl: string;
  styleFeedUrl: string;
  lastUpdateCheck?: string;
  hotTopicSources?: string[];
  capcutBaseUrl?: string;
  capcutApiKey?: string;
  profileName?: string;
  avatarDataUrl?: string;
}

export interface TestProviderResult {
  ok: boolean;
  latencyMs: number;
  message: string;
  /** What to mend after a failure. */
  advice?: string;
  modelSample?: string;
}
