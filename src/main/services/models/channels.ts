import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";

/** The channel of the maker's own gateway. */
export const GATEWAY_CHANNEL_ID = "emberquill";

/** Image and video channels take no part in chat. */
export function isMediaChannel({ id }: Pick<ProviderConfig, "id">): boolean {
  return id.startsWith("image-") || id.startsWith("video-");
}

/** The channels that may be chosen when a caller names none. */
export function usableChannels({ providers }: Pick<AppSettings, "providers">): ProviderConfig[] {
  return providers.filter(
    (channel) => channel.enabled && channel.apiKey && !isMediaChannel(channel),
  );
}

/** The active channel while it is usable, else the first that is. */
export function defaultChannel(settings: AppSettings): ProviderConfig | undefined {
  const usable = usableChannels(settings);
  return usable.find(({ id }) => id === settings.activeProviderId) ?? usable[0];
}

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

export function normalizeBaseUrl(url: string): string {
  return url.replace(/\/+$/, "");
}

export function chatCompletionsUrl({ baseUrl }: ProviderConfig): string {
  return `${normalizeBaseUrl(baseUrl)}/chat/completions`;
}

export function authHeaders({ apiKey }: ProviderConfig): Record<string, string> {
  return { "Content-Type": "application/json", Authorization: `Bearer ${apiKey}` };
}
