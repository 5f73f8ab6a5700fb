export type ModelCapability =
  "text" | "image" | "video" | "audio" | "embedding" | "rerank" | "unknown";

export interface ModelInfo {
  name: string;
  capability: ModelCapability;
  group: string;
  priceUnit: "token" | "call" | "unknown";
  /** Yuan per million input tokens, or per call. */
  priceCny: number | null;
  priceSource: "gateway" | "none";
  syncedAt: string;
  outputPriceCny?: number | null;
  modelRatio?: number;
  completionRatio?: number;
  groupRatio?: number;
}

export interface ModelCatalog {
  models: ModelInfo[];
  sources: string[];
  groupRatio: number;
  usdExchangeRate: number;
  syncedAt: string;
  complete: boolean;
}

export interface StylePreset {
  id: string;
  name: string;
  kind: "style-bible" | "prompt-style" | "camera-language";
  genre: string;
  description: string;
  prompt: string;
  previewUrl?: string;
  version?: string;
  updatedAt: string;
  source: "remote" | "local";
}

export interface StyleCatalog {
  presets: StylePreset[];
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
