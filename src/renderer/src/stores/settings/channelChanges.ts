import { isImageProvider } from "../../../../shared/channels.ts";
import type { AppSettings, ProviderConfig } from "../../../../shared/types/settings.ts";
import type { SettingsChange } from "./settings.ts";

/** The list with the channel in the place of its namesake, or at the end. */
export function withChannel(
  providers: readonly ProviderConfig[],
  channel: ProviderConfig,
): ProviderConfig[] {
  return providers.some(({ id }) => id === channel.id)
    ? providers.map((other) => (other.id === channel.id ? channel : other))
    : [...providers, channel];
}

export function switchChannel(id: string, enabled: boolean): SettingsChange {
  return ({ providers }) => ({
    providers: providers.map((channel) => (channel.id === id ? { ...channel, enabled } : channel)),
  });
}

export function makeDefault(id: string): SettingsChange {
  return ({ providers }) => {
    const channel = providers.find((candidate) => candidate.id === id);
    return channel ? asDefault(channel) : {};
  };
}

/** The default's place goes to the first chat channel that is left. */
export function removeChannel(id: string): SettingsChange {
  return ({ providers, activeProviderId }) => {
    const left = providers.filter((channel) => channel.id !== id);
    if (id !== activeProviderId) return { providers: left };
    return { providers: left, ...asDefault(left.find((channel) => !isImageProvider(channel))) };
  };
}

function asDefault(
  channel: ProviderConfig | undefined,
): Pick<AppSettings, "activeProviderId" | "activeModel"> {
  return { activeProviderId: channel?.id ?? null, activeModel: channel?.models[0] ?? null };
}
