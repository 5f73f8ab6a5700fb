import { isRecord } from "../../../shared/isRecord.ts";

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
