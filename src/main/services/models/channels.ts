import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import { normalizeBaseUrl } from "../../base/serviceAddress.ts";

/** The model to ask on a channel: the wanted one, the active one or the channel's first. */
export function modelOn(
  channel: ProviderConfig,
  settings: AppSettings,
  wanted?: string,
): string | undefined {
  const active = channel.id === settings.activeProviderId ? settings.activeModel : null;
  return wanted || active || channel.models[0];
}

export function channelName({ label, id }: ProviderConfig): string {
  return label || id;
}

export function chatCompletionsUrl({ baseUrl }: ProviderConfig): string {
  return `${normalizeBaseUrl(baseUrl)}/chat/completions`;
}

export function authHeaders({ apiKey }: ProviderConfig): Record<string, string> {
  return { "Content-Type": "application/json", Authorization: `Bearer ${apiKey}` };
}
