import { defaultChannel, isMediaChannel, withFirst } from "../../../../shared/channels.ts";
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

/** Makes a text model the one in use, on the channel that answers. It stands first there from now on. */
export function chooseModel(model: string): SettingsChange {
  return (settings) => {
    const id = defaultChannel(settings)?.id ?? settings.activeProviderId;
    return {
      providers: settings.providers.map((channel) =>
        channel.id === id ? { ...channel, models: withFirst(channel.models, model) } : channel,
      ),
      activeProviderId: id,
      activeModel: model,
    };
  };
}

/** The default's place goes to the channel that answers from now on. */
export function removeChannel(id: string): SettingsChange {
  return ({ providers, activeProviderId }) => {
    const left = providers.filter((channel) => channel.id !== id);
    if (id !== activeProviderId) return { providers: left };
    const next = defaultChannel({ providers: left, activeProviderId: null });
    return {
      providers: left,
      ...asDefault(next ?? left.find((channel) => !isMediaChannel(channel))),
    };
  };
}

function asDefault(
  channel: ProviderConfig | undefined,
): Pick<AppSettings, "activeProviderId" | "activeModel"> {
  return { activeProviderId: channel?.id ?? null, activeModel: channel?.models[0] ?? null };
}
