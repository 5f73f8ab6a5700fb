import {
  defaultChannel,
  GATEWAY_CHANNEL_ID,
  isMediaChannel,
  lacksKey,
} from "../../../shared/channels.ts";
import { ADDRESS_FIELD } from "../../../shared/modelRemedies.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import type { HttpRequest } from "../../base/http.ts";
import { normalizeBaseUrl } from "../../base/serviceAddress.ts";
import { PROVIDER_PRESETS } from "../settings/providerPresets.ts";
import { ModelFailure } from "./modelFailure.ts";

/** The channel and model that answer, unless others are wanted. What is missing fails with its sentence. */
export function modelToAsk(
  settings: AppSettings,
  wanted: { providerId?: string; model?: string },
): { provider: ProviderConfig; model: string } {
  const { providers, activeProviderId, activeModel } = settings;
  // A channel asked for by id may be switched off or a media channel.
  const usable = providers.find(({ id }) => id === wanted.providerId) ?? defaultChannel(settings);
  const chosen = providers.find((each) => each.id === activeProviderId && !isMediaChannel(each));
  const provider = usable ?? chosen;
  if (!provider) throw new ModelFailure("noChannel");
  const name = `供应商「${provider.label || provider.id}」`;
  if (lacksKey(provider)) {
    throw provider.id === GATEWAY_CHANNEL_ID
      ? new ModelFailure("noGatewayKey")
      : new ModelFailure("noKey", name);
  }
  if (!usable) throw new ModelFailure("switchedOff", name);
  const model = wanted.model || (provider === chosen && activeModel) || provider.models[0];
  if (!model) throw new ModelFailure("noModel", name);
  return { provider, model };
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
    ...(hasTypedAddress(provider) && { addressField: ADDRESS_FIELD }),
  };
}
