import {
  flag,
  list,
  number,
  oneOf,
  optional,
  orNull,
  record,
  type TypeOf,
  text,
  time,
} from "../shape.ts";

const modelCapability = oneOf(
  ["text", "image", "video", "audio", "embedding", "rerank", "unknown"],
  "unknown",
);
export type ModelCapability = TypeOf<typeof modelCapability>;

const modelInfo = record({
  name: text(),
  capability: modelCapability,
  group: text(),
  priceUnit: oneOf(["token", "call", "unknown"], "unknown"),
  /** Yuan per million input tokens, or per call. */
  priceCny: orNull(number()),
  priceSource: oneOf(["gateway", "none"], "none"),
  syncedAt: text(),
  outputPriceCny: optional(orNull(number())),
  modelRatio: optional(number()),
  completionRatio: optional(number()),
  groupRatio: optional(number()),
});
export interface ModelInfo extends TypeOf<typeof modelInfo> {}

export const modelCatalog = record({
  models: list(modelInfo),
  sources: list(text()),
  groupRatio: number(1),
  usdExchangeRate: number(),
  /** When the gateway last answered; empty when it never did. */
  syncedAt: text(),
  complete: flag(),
  /** Why the gateway could not be read the last time. */
  error: optional(text()),
});
export interface ModelCatalog extends TypeOf<typeof modelCatalog> {}

export const stylePreset = record({
  id: text(),
  name: text(),
  kind: oneOf(["style-bible", "prompt-style", "camera-language"], "prompt-style"),
  genre: text("general"),
  description: text(),
  prompt: text(),
  previewUrl: optional(text()),
  version: optional(text()),
  updatedAt: time(),
  source: oneOf(["remote", "local"], "local"),
});
export interface StylePreset extends TypeOf<typeof stylePreset> {}

export interface StyleCatalog {
  presets: StylePreset[];
  /** Of the last sync that succeeded; empty before the first. */
  syncedAt: string;
  feedUrl: string;
  complete: boolean;
  /** Why the feed could not be read. */
  error?: string;
}

export interface UpdateInfo {
  available: boolean;
  latestVersion: string;
  currentVersion: string;
  notes?: string;
  downloadUrl?: string;
  publishedAt?: string;
  feedUrl: string;
  checkedAt: string;
  /** Why the feed could not be read. */
  error?: string;
}

export interface RefreshOption {
  refresh?: boolean;
}
