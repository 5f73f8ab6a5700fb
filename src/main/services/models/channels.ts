import {
  defaultChannel,
  GATEWAY_CHANNEL_ID,
  isMediaChannel,
  lacksKey,
} from "../../../shared/channels.ts";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import type { HttpRequest } from "../../base/http.ts";
import { normalizeBaseUrl } from "../../base/serviceAddress.ts";
import { PROVIDER_PRESETS } from "../settings/providerPresets.ts";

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
  if (!provider) {
    throw new Error(
      "尚未配置可用的模型供应商：请到「设置 → AI 对话」添加供应商并填写 API Key，或到「账号」页登录砚羽网关并绑定密钥。",
    );
  }
  const name = provider.label || provider.id;
  if (lacksKey(provider)) {
    throw new Error(
      provider.id === GATEWAY_CHANNEL_ID
        ? "砚羽网关尚未绑定密钥：请到「账号」页登录并绑定 API 密钥后再使用创作功能。"
        : `供应商「${name}」还没有填写 API Key，请到「设置 → AI 对话」中完善。`,
    );
  }
  if (!usable) throw new Error(`供应商「${name}」已停用，请到「设置 → AI 对话」中启用。`);
  const model = wanted.model || (provider === chosen && activeModel) || provider.models[0];
  if (!model) {
    throw new Error(`供应商「${name}」没有可用模型，请到「设置 → AI 对话」添加模型名。`);
  }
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
    ...(hasTypedAddress(provider) && { addressField: "API 地址" }),
  };
}
