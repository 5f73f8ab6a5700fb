import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import type { HttpRequest } from "../../base/http.ts";
import { normalizeBaseUrl } from "../../base/serviceAddress.ts";
import { PROVIDER_PRESETS } from "../settings/providerPresets.ts";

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

/** Else it is the program's own, and nobody has to check it. */
export function hasTypedAddress({ id, baseUrl }: ProviderConfig): boolean {
  if (id === GATEWAY_CHANNEL_ID) return false;
  const address = normalizeBaseUrl(baseUrl);
  return !PROVIDER_PRESETS.some((preset) => preset.baseUrl === address);
}

export function chatCompletionsUrl({ baseUrl }: ProviderConfig): string {
  return `${normalizeBaseUrl(baseUrl)}/chat/completions`;
}

export function chatRequest(provider: ProviderConfig, body: string): HttpRequest {
  const { apiKey } = provider;
  return {
    method: "POST",
    headers: {
      "Content-Type": "application/json",
      ...(apiKey && { Authorization: `Bearer ${apiKey}` }),
    },
    body,
    ...(hasTypedAddress(provider) && { addressField: "API 地址" }),
  };
}
