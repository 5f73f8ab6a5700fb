import { isNearby } from "./isNearby.ts";
import type { AppSettings, ProviderConfig } from "./types/settings.ts";

type Channel = Pick<ProviderConfig, "id">;

/** The channel of the maker's own gateway. */
export const GATEWAY_CHANNEL_ID = "emberquill";

export const IMAGE_ID_PREFIX = "image-";

export function isImageProvider({ id }: Channel): boolean {
  return id.startsWith(IMAGE_ID_PREFIX);
}

/** Image and video channels take no part in chat. */
export function isMediaChannel(channel: Channel): boolean {
  return isImageProvider(channel) || channel.id.startsWith("video-");
}

/** Whether the channel can't be asked yet. A model runner on this machine or in its network needs no key. */
export function lacksKey({
  id,
  baseUrl,
  apiKey,
}: Pick<ProviderConfig, "id" | "baseUrl" | "apiKey">): boolean {
  if (apiKey) return false;
  const host = URL.canParse(baseUrl) ? new URL(baseUrl).hostname : "";
  return id === GATEWAY_CHANNEL_ID || !isNearby(host);
}

/** Whether the channel may be chosen when a caller names none. */
export function isUsable(channel: ProviderConfig): boolean {
  return channel.enabled && !lacksKey(channel) && !isMediaChannel(channel);
}

/** The channel that answers: the active one while it is usable, else the first that is. */
export function defaultChannel(
  settings: Pick<AppSettings, "providers" | "activeProviderId">,
): ProviderConfig | undefined {
  const usable = settings.providers.filter(isUsable);
  return usable.find(({ id }) => id === settings.activeProviderId) ?? usable[0];
}

/** The text model in use: the active one, unless another channel answers in place of its own. */
export function modelInUse(settings: AppSettings): string | null {
  const channel = defaultChannel(settings);
  const isActive = !channel || channel.id === settings.activeProviderId;
  return (isActive ? settings.activeModel : channel.models[0]) || null;
}

/** A channel's first model is the one that answers when the channel becomes the default. */
export function withFirst(models: readonly string[], first: string): string[] {
  return [first, ...models.filter((model) => model !== first)];
}
