import { isRecord } from "../../../shared/isRecord.ts";
import type { AppSettings } from "../../../shared/types/settings.ts";
import { open, seal } from "../../base/secrets.ts";

type Fields = Record<string, unknown>;

/** Each credential as it was last opened or sealed; the key of one that didn't open is empty. */
export type Keyring = Map<string, { key: string; sealed: string }>;

const CAPCUT = "capcut";

function channel(provider: Fields): string {
  return `channel ${provider.id}`;
}

/** Turns the settings file's record into the one in memory, with its keys in plain text. */
export function openKeys(stored: Fields, keyring: Keyring): Fields {
  return withEachKey(stored, (record, field, name) => {
    const { [`${field}Enc`]: sealed, ...opened } = record;
    // The file holds both when someone typed a new key into it.
    if (typeof sealed !== "string" || !sealed || opened[field]) return opened;
    const key = open(sealed) ?? "";
    keyring.set(name, { key, sealed });
    return { ...opened, [field]: key };
  });
}

/** The record as the settings file may hold it: no key in the clear. */
export function sealKeys(settings: AppSettings, keyring: Keyring): Fields {
  return withEachKey({ ...settings }, (record, field, name) => {
    const { [`${field}Enc`]: _, ...written } = record;
    const key = written[field] ?? "";
    const known = keyring.get(name);
    if (known?.key === key) return { ...written, [field]: "", [`${field}Enc`]: known.sealed };
    if (typeof key !== "string" || !key) return written;
    const sealed = seal(key);
    if (!sealed) return { ...written, [field]: "" };
    keyring.set(name, { key, sealed });
    return { ...written, [field]: "", [`${field}Enc`]: sealed };
  });
}

/** Forgets the sealed form of each credential that was replaced or went with its channel. */
export function forgetReplacedKeys(settings: Fields, keyring: Keyring): void {
  const current = new Map<string, unknown>();
  withEachKey(settings, (record, field, name) => {
    current.set(name, record[field] ?? "");
    return record;
  });
  for (const [name, { key }] of keyring) {
    if (current.get(name) !== key) keyring.delete(name);
  }
}

function withEachKey(
  settings: Fields,
  change: (record: Fields, field: string, name: string) => Fields,
): Fields {
  const changed = change(settings, "capcutApiKey", CAPCUT);
  if (!Array.isArray(changed.providers)) return changed;
  const providers = changed.providers.map((provider) =>
    isRecord(provider) ? change(provider, "apiKey", channel(provider)) : provider,
  );
  return { ...changed, providers };
}
