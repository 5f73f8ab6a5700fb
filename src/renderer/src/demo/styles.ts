import type { BridgeApi } from "../../../shared/contract.ts";
import type { StyleCatalog, StylePreset } from "../../../shared/types/catalog.ts";
import { now } from "./frame/time.ts";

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

const answer = (presets: StylePreset[], complete: boolean): StyleCatalog => ({
  presets,
  syncedAt: now(),
  feedUrl: "（浏览器预览）",
  complete,
});

/** Nothing is synced or saved. */
const nothing = async () => answer([], false);

export const styles: BridgeApi["styles"] = {
  async catalog() {
    const updatedAt = now();
    return answer(
      PRESETS.map((preset) => ({ ...preset, source: "remote", updatedAt })),
      true,
    );
  },
  sync: nothing,
  saveLocal: nothing,
  removeLocal: nothing,
};
