import { isRecord } from "../../../shared/isRecord.ts";
import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { recordsIn } from "../../base/asRecord.ts";

/** Channels written into the file by hand may lack what the program counts on. */
export function completeChannels(stored: unknown): ProviderConfig[] {
  return recordsIn(stored).map(completeChannel);
}

function completeChannel(stored: Record<string, unknown>): ProviderConfig {
  return {
    ...(stored as unknown as ProviderConfig),
    id: textOf(stored.id),
    label: textOf(stored.label),
    baseUrl: textOf(stored.baseUrl),
    apiKey: textOf(stored.apiKey),
    models: modelsOf(stored.models),
  };
}

function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

function modelsOf(value: unknown): string[] {
  const names = typeof value === "string" ? value.split(/[\s,，;；、]+/) : value;
  return Array.isArray(names) ? names.filter((name) => typeof name === "string" && name) : [];
}

/** A channel and its key are known by the id: a second one with the same id gets another. */
export function withOwnIds<T extends { providers?: unknown }>(settings: T): T {
  const { providers } = settings;
  if (!Array.isArray(providers)) return settings;
  const taken = new Set(providers.map((channel) => isRecord(channel) && channel.id));
  const seen = new Set<unknown>();
  const distinct = providers.map((channel) => {
    if (!isRecord(channel)) return channel;
    let { id } = channel;
    for (let n = 2; seen.has(id); n += 1) {
      const next = `${channel.id}-${n}`;
      if (!taken.has(next)) id = next;
    }
    seen.add(id);
    return id === channel.id ? channel : { ...channel, id };
  });
  return { ...settings, providers: distinct };
}
