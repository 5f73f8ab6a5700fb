/*
 * Serves a style catalog that joins the user's stored presets with two built-in samples. Each
 * method answers with a freshly built catalog, so a caller sees a save or removal at once.
 */
import type { BridgeApi } from "../../../shared/contract.ts";
import type { StyleCatalog, StylePreset } from "../../../shared/types/catalog.ts";
import { storedList } from "./frame/db.ts";
import { now } from "./frame/time.ts";
import { uid } from "./frame/uid.ts";

const PRESETS: Omit<StylePreset, "source" | "updatedAt">[] = [
  {
    id: "s1",
    name: "电影感夜景",
    kind: "prompt-style",
    genre: "short_drama",
    description: "冷色调、雨夜、电影级布光",
    prompt: "cinematic night, rainy, low-key lighting, film grain, 35mm",
  },
  {
    id: "s2",
    name: "国漫厚涂",
    kind: "style-bible",
    genre: "comic_drama",
    description: "厚涂质感与强对比",
    prompt: "Chinese comic thick-painting style, bold rim light, saturated but not neon",
  },
];

const own = storedList<StylePreset>("styles.saveLocal");

/**
 * The flag is the only thing that sets a sync apart from a plain read; neither fetches anything.
 */
function catalog(complete: boolean): StyleCatalog {
  const syncedAt = now();
  // All samples get the catalog's own time, so they look as new as the sync.
  const samples = PRESETS.map(
    (preset): StylePreset => ({ ...preset, source: "remote", updatedAt: syncedAt }),
  );
  return {
    presets: [...own.read(), ...samples],
    syncedAt,
    feedUrl: "（浏览器预览）",
    complete,
  };
}

export const styles: BridgeApi["styles"] = {
  catalog: async () => catalog(true),
  sync: async () => catalog(false),
  async saveLocal(preset) {
    // An empty id counts as missing, hence || and not ??.
    const id = preset.id || uid("style");
    // Saving under a known id replaces the old entry and moves it to the front.
    own.change((presets) => [{ ...preset, id }, ...presets.filter((other) => other.id !== id)]);
    return catalog(true);
  },
  async removeLocal(id) {
    // Touches stored presets only; the built-in samples cannot be removed.
    own.change((presets) => presets.filter((preset) => preset.id !== id));
    return catalog(true);
  },
};
