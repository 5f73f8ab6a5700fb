/*
 * Keeps a catalog of style presets in one stored file: those pulled from a feed and those of the
 * user. Reading serves the stored presets while the feed was asked recently and syncs otherwise.
 * Changes go through the store, and callers get a catalog built from it afterwards. Feed items and
 * the user's input take separate ways into one shape, and on both a preset without a name or a
 * prompt is dropped.
 */
import { DEFAULT_STYLE_FEED } from "../../../shared/brand.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import { list, optional, record, type TypeOf, text } from "../../../shared/shape.ts";
import {
  type RefreshOption,
  type StyleCatalog,
  type StylePreset,
  stylePreset,
} from "../../../shared/types/catalog.ts";
import { asText } from "../../base/asText.ts";
import { handle } from "../../base/handlers.ts";
import { getJson } from "../../base/http.ts";
import { createStore } from "../../base/store.ts";
import { getSettings } from "../settings/settings.ts";

/**
 * Counted from when the feed was last asked, not from when it answered, so a failing feed isn't
 * asked again at each reading.
 */
const CACHE_TTL_MS = 30 * 60_000;
const TIME_LIMIT_MS = 10_000;
/**
 * The feed's own words for its kinds, each asked for separately. The catalog has other names for
 * them.
 */
const KINDS = ["bible", "prompt"];

const styleFile = record({
  remote: list(stylePreset),
  /** Newest first. */
  local: list(stylePreset),
  /** When the feed last answered. */
  syncedAt: optional(text()),
  /** When it was last asked. */
  askedAt: optional(text()),
  feedUrl: optional(text()),
});
type StyleFile = TypeOf<typeof styleFile>;

const store = createStore({
  name: "styles.json",
  title: "风格预设",
  shape: styleFile,
  // There may be nothing stored yet; both lists are then empty. Presets from the file are
  // normalized like new input.
  open: (stored): StyleFile => ({
    ...stored,
    remote: usable(stored?.remote, "remote"),
    local: usable(stored?.local, "local"),
  }),
  close: (file) => file,
});

/**
 * The list a preset lies in decides its source, whatever the file says.
 */
function usable(presets: StylePreset[] = [], source: StylePreset["source"]): StylePreset[] {
  return presets.flatMap((preset) => normalizePreset(preset, source) ?? []);
}

export function registerStylesIpc(): void {
  handle("styles", {
    catalog: (options) => getStyleCatalog(options),
    sync: syncStyles,
    saveLocal: saveLocalStyle,
    removeLocal: removeLocalStyle,
  });
}

export async function getStyleCatalog({ refresh }: RefreshOption = {}): Promise<StyleCatalog> {
  // A file without the time of asking falls back on the time of the last answer.
  const { syncedAt, askedAt = syncedAt } = store.get();
  // Asked at 10:00, the feed rests until 10:30. A time that can't be parsed gives NaN, the
  // comparison is false, and a sync follows.
  const fresh = askedAt !== undefined && Date.now() - Date.parse(askedAt) < CACHE_TTL_MS;
  return fresh && !refresh ? buildCatalog() : syncStyles();
}

/** Pulls the feed. When it brings nothing, the presets of the last sync stay. */
export async function syncStyles(): Promise<StyleCatalog> {
  const feedUrl = (await getSettings()).styleFeedUrl.trim() || DEFAULT_STYLE_FEED;
  // One time for the whole sync, taken before the first request. Items without a date of their own
  // get it as well.
  const askedAt = new Date().toISOString();
  const presets: StylePreset[] = [];
  const errors: string[] = [];
  for (const kind of KINDS) {
    // Each kind fails by itself, so an error in the first doesn't keep the second from being
    // asked.
    try {
      const feed = await getJson(
        `${feedUrl}${feedUrl.includes("?") ? "&" : "?"}kind=${kind}`,
        TIME_LIMIT_MS,
        feedUrl === DEFAULT_STYLE_FEED ? {} : { addressField: "风格下发接口" },
      );
      presets.push(...itemsOf(feed).flatMap((item) => fromOfficial(item, askedAt) ?? []));
    } catch (error) {
      errors.push(messageOf(error));
    }
  }
  // Only when both kinds have failed does the sync count as unanswered. Then the time of the last
  // answer stays and the first error is handed on; a single failure isn't reported.
  const isUnanswered = errors.length === KINDS.length;
  store.change("ignore", (file) => ({
    ...file,
    remote: presets.length > 0 ? presets : file.remote,
    syncedAt: isUnanswered ? file.syncedAt : askedAt,
    askedAt,
    feedUrl,
  }));
  return { ...buildCatalog(), ...(isUnanswered && { error: errors[0] }) };
}

/** Adds a preset of the user's, or replaces the one with its id. One without a text is refused. */
export function saveLocalStyle(input: StylePreset): StyleCatalog {
  const preset = normalizePreset(input, "local");
  if (preset) {
    // A known id is replaced in its place, a new one goes to the front. Without an id the preset
    // has just been given a random one, so saving it twice adds two.
    store.change("fail", (file) => {
      const isThere = file.local.some(({ id }) => id === preset.id);
      const local = isThere
        ? file.local.map((other) => (other.id === preset.id ? preset : other))
        : [preset, ...file.local];
      return { ...file, local };
    });
  }
  return buildCatalog();
}

export function removeLocalStyle(id: string): StyleCatalog {
  store.change("fail", (file) => ({
    ...file,
    local: file.local.filter((preset) => preset.id !== id),
  }));
  return buildCatalog();
}

/**
 * The feed's presets come before the user's. "complete" means that some feed presets are held,
 * even if the latest sync failed.
 */
function buildCatalog(): StyleCatalog {
  const { remote, local, syncedAt, feedUrl } = store.get();
  return {
    presets: [...remote, ...local],
    syncedAt: syncedAt ?? "",
    feedUrl: feedUrl ?? "",
    complete: remote.length > 0,
  };
}

/**
 * The first field that holds a list wins, even an empty one: with "items" empty, "styles" isn't
 * looked at. The error for a wrong answer is caught in syncStyles and counts against that kind
 * alone.
 */
function itemsOf(feed: unknown): unknown[] {
  if (!isRecord(feed)) throw new Error("服务器返回的内容不是风格列表。");
  return [feed.items, feed.presets, feed.styles].find((list) => Array.isArray(list)) ?? [];
}

/**
 * Without an id or slug the id comes from the name alone, so the item keeps it from sync to sync:
 * "赛博" gives "style-赛博". The genres "玄幻" and "仙侠" become "玄幻·仙侠", and an empty list becomes
 * "general".
 */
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

/**
 * The input is spread first so that the cleaned fields replace its own. An empty genre is kept,
 * and only a missing one becomes "general".
 */
function normalizePreset(input: unknown, source: StylePreset["source"]): StylePreset | undefined {
  if (!isRecord(input)) return undefined;
  const name = asText(input.name).trim();
  const prompt = asText(input.prompt).trim();
  if (!name || !prompt) return undefined;
  return {
    ...input,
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

/**
 * Takes the catalog's names, not the feed's: "bible" would end up as "prompt-style" here, which is
 * why fromOfficial translates it itself.
 */
function asKind(kind: unknown): StylePreset["kind"] {
  return kind === "style-bible" || kind === "camera-language" ? kind : "prompt-style";
}
