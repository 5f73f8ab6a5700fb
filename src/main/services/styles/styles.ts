import { join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import type { RefreshOption, StyleCatalog, StylePreset } from "../../../shared/types/catalog.ts";
import { asText } from "../../base/asText.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { storeFile } from "../../base/files.ts";
import { handle } from "../../base/handlers.ts";
import { getJson } from "../../base/http.ts";
import { runState } from "../../base/runState.ts";
import { DEFAULT_STYLE_FEED, getSettings } from "../settings/settings.ts";

const CACHE_TTL_MS = 30 * 60_000;
const TIME_LIMIT_MS = 10_000;

interface StyleCache {
  remote: StylePreset[];
  /** Newest first. */
  local: StylePreset[];
  syncedAt?: string;
  feedUrl?: string;
}

const state = runState(() => ({
  cache: null as StyleCache | null,
  file: storeFile(() => join(getDataDir(), "styles.json"), isRecord, "[styles] 写入失败:"),
}));

export function registerStylesIpc(): void {
  handle("styles", {
    catalog: (options) => getStyleCatalog(options),
    sync: syncStyles,
    saveLocal: saveLocalStyle,
    removeLocal: removeLocalStyle,
  });
}

export async function getStyleCatalog({ refresh }: RefreshOption = {}): Promise<StyleCatalog> {
  const { syncedAt } = load();
  const fresh = syncedAt !== undefined && Date.now() - Date.parse(syncedAt) < CACHE_TTL_MS;
  return fresh && !refresh ? buildCatalog() : syncStyles();
}

/** Pulls the feed. When it brings nothing, the presets of the last sync stay. */
export async function syncStyles(): Promise<StyleCatalog> {
  const feedUrl = asText((await getSettings()).styleFeedUrl).trim() || DEFAULT_STYLE_FEED;
  const syncedAt = new Date().toISOString();
  const presets: StylePreset[] = [];
  const errors: string[] = [];
  for (const kind of ["bible", "prompt"]) {
    try {
      const feed = await getJson(
        `${feedUrl}${feedUrl.includes("?") ? "&" : "?"}kind=${kind}`,
        TIME_LIMIT_MS,
      );
      presets.push(...itemsOf(feed).flatMap((item) => fromOfficial(item, syncedAt) ?? []));
    } catch (error) {
      errors.push(messageOf(error));
    }
  }
  const cache = load();
  if (presets.length > 0) cache.remote = presets;
  cache.syncedAt = syncedAt;
  cache.feedUrl = feedUrl;
  persist();
  return { ...buildCatalog(), ...(errors.length === 2 && { error: errors[0] }) };
}

/** Adds a preset of the user's, or replaces the one with its id. One without a text is refused. */
export function saveLocalStyle(input: StylePreset): StyleCatalog {
  const preset = normalizePreset(input, "local");
  if (preset) {
    const { local } = load();
    const place = local.findIndex(({ id }) => id === preset.id);
    if (place >= 0) local[place] = preset;
    else local.unshift(preset);
    persist();
  }
  return buildCatalog();
}

export function removeLocalStyle(id: string): StyleCatalog {
  const cache = load();
  cache.local = cache.local.filter((preset) => preset.id !== id);
  persist();
  return buildCatalog();
}

function buildCatalog(): StyleCatalog {
  const { remote, local, syncedAt, feedUrl } = load();
  return {
    presets: [...remote, ...local],
    syncedAt: syncedAt ?? new Date().toISOString(),
    feedUrl: feedUrl ?? "",
    complete: remote.length > 0,
  };
}

function load(): StyleCache {
  const memory = state();
  memory.cache ??= readCache();
  return memory.cache;
}

function readCache(): StyleCache {
  const stored = state().file.read() ?? {};
  return {
    remote: storedPresets(stored.remote, "remote"),
    local: storedPresets(stored.local, "local"),
    syncedAt: asText(stored.syncedAt) || undefined,
    feedUrl: asText(stored.feedUrl) || undefined,
  };
}

function storedPresets(list: unknown, source: StylePreset["source"]): StylePreset[] {
  return Array.isArray(list) ? list.flatMap((preset) => normalizePreset(preset, source) ?? []) : [];
}

function persist(): void {
  state().file.write({ ...load() });
}

function itemsOf(feed: unknown): unknown[] {
  if (!isRecord(feed)) throw new Error("服务器返回的内容不是风格列表。");
  return [feed.items, feed.presets, feed.styles].find((list) => Array.isArray(list)) ?? [];
}

function fromOfficial(item: unknown, syncedAt: string): StylePreset | undefined {
  if (!isRecord(item)) return undefined;
  const name = asText(item.name).trim();
  const prompt = asText(item.content).trim();
  if (!name || !prompt) return undefined;
  const genres = Array.isArray(item.genres) ? item.genres : [];
  return {
    id: asText(item.id) || asText(item.slug) || `style-${name}`,
    name,
    kind: item.kind === "bible" ? "style-bible" : "prompt-style",
    genre: genres.map(asText).join("·") || "general",
    description: asText(item.description),
    prompt,
    version: asText(item.version) || undefined,
    updatedAt: asText(item.publishedAt) || syncedAt,
    source: "remote",
  };
}

function normalizePreset(input: unknown, source: StylePreset["source"]): StylePreset | undefined {
  if (!isRecord(input)) return undefined;
  const name = asText(input.name).trim();
  const prompt = asText(input.prompt).trim();
  if (!name || !prompt) return undefined;
  return {
    id: asText(input.id).trim() || `style-${name}-${randomCharacters(6)}`,
    name,
    kind: asKind(input.kind),
    genre: asText(input.genre ?? "general"),
    description: asText(input.description),
    prompt,
    previewUrl: asText(input.previewUrl) || undefined,
    version: asText(input.version) || undefined,
    updatedAt: asText(input.updatedAt) || new Date().toISOString(),
    source,
  };
}

function asKind(kind: unknown): StylePreset["kind"] {
  return kind === "style-bible" || kind === "camera-language" ? kind : "prompt-style";
}
