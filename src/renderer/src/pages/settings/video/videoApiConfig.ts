import { isRecord } from "../../../../../shared/isRecord.ts";
import type { ProviderConfig } from "../../../../../shared/types/settings.ts";
import { readStored, writeStored } from "../../../browser/uiStorage.ts";
import { withScheme } from "../../../text/withScheme.ts";

export interface VideoApiConfig {
  label: string;
  baseUrl: string;
  apiKey: string;
  model: string;
  ratio: string;
  resolution: string;
  durationSec: number;
  /** The default video channel. */
  preferred: "gateway" | "doubao";
}

export const VIDEO_API_DEFAULT: VideoApiConfig = {
  label: "视频 API",
  baseUrl: "",
  apiKey: "",
  model: "MiniMax H3",
  ratio: "16:9",
  resolution: "1080p",
  durationSec: 10,
  preferred: "gateway",
};

export const VIDEO_MODEL_SUGGESTIONS = [
  "MiniMax H3",
  "minimax-hailuo-3",
  "seedance-2.0-pro",
  "seedance-2.0-fast",
  "sora-2",
  "veo-3.1",
  "kling-v2.5",
  "wan2.5-t2v",
];

export const VIDEO_RESOLUTIONS = ["720p", "1080p", "4K"].map((value) => ({ value, label: value }));

export const STORAGE_KEY = "iw.videoApi";

/** The key never reaches the storage: it lasts until the window closes. */
let keyInMemory = "";

export function loadVideoApiConfig(): VideoApiConfig {
  const config = { ...VIDEO_API_DEFAULT, ...readFields() };
  return { ...config, apiKey: keyInMemory || config.apiKey };
}

/** Whether the storage took it. The key is stored in either case. */
export function saveVideoApiConfig(config: VideoApiConfig): boolean {
  keyInMemory = config.apiKey;
  return writeStored(STORAGE_KEY, JSON.stringify({ ...config, apiKey: "" }));
}

/** Fields of a wrong type count as missing; fields of other versions stay. */
function readFields(): Partial<VideoApiConfig> {
  let stored: unknown;
  try {
    stored = JSON.parse(readStored(STORAGE_KEY) || "{}");
  } catch {
    // The next save replaces it.
  }
  if (!isRecord(stored)) return {};
  const defaults: Record<string, unknown> = { ...VIDEO_API_DEFAULT };
  return Object.fromEntries(
    Object.entries(stored).filter(
      ([name, value]) => !(name in defaults) || typeof value === typeof defaults[name],
    ),
  );
}

/** The endpoint as the core tests it; it is never saved among the channels. */
export function testChannelOf(config: VideoApiConfig): ProviderConfig {
  const model = config.model.trim();
  return {
    id: "video-api",
    label: config.label || VIDEO_API_DEFAULT.label,
    baseUrl: withScheme(config.baseUrl).replace(/\/+$/, ""),
    apiKey: config.apiKey.trim(),
    models: model ? [model] : [],
    enabled: true,
    isCustom: true,
  };
}
