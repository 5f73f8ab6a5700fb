import { CANVAS_TYPE_TEXT } from "../../../../../../shared/canvas/nodeTypes.ts";
import { isRecord } from "../../../../../../shared/isRecord.ts";
import type {
  CanvasNode,
  CanvasNodeParams,
  CanvasNodeType,
} from "../../../../../../shared/types/canvas.ts";

type Options = readonly (string | number)[];

export const MEDIA_RATIO_OPTIONS = ["1:1", "16:9", "9:16", "4:3", "3:4"] as const;
export const VIDEO_RESOLUTION_OPTIONS = ["720P", "1080P", "2K"] as const;
export const MEDIA_RESOLUTION_OPTIONS = ["标准", "高清", "2K", "4K"] as const;
export const MEDIA_DURATION_OPTIONS = ["5s", "10s", "15s"] as const;
export const VIDEO_MOTION_OPTIONS = ["固定", "缓慢推进", "环绕", "摇镜", "手持"] as const;
export const AUDIO_VOICE_OPTIONS = ["旁白男声", "旁白女声", "青年男声", "青年女声"] as const;
export const IMAGE_COUNT_OPTIONS = [1, 2, 4] as const;
export const TEXT_TEMPERATURE_OPTIONS = [0.2, 0.4, 0.6, 0.8, 1, 1.2] as const;
/** Tokens. */
export const TEXT_MAX_LENGTH_OPTIONS = [512, 1024, 2048, 4096] as const;
/** Per scene. */
export const STORYBOARD_SHOT_OPTIONS = [1, 2, 3, 4, 5, 6, 7, 8] as const;

const OPTIONS = new Map<string, Options>([
  ["ratio", MEDIA_RATIO_OPTIONS],
  ["resolution", MEDIA_RESOLUTION_OPTIONS],
  ["duration", MEDIA_DURATION_OPTIONS],
  ["motion", VIDEO_MOTION_OPTIONS],
  ["voice", AUDIO_VOICE_OPTIONS],
  ["count", IMAGE_COUNT_OPTIONS],
  ["temperature", TEXT_TEMPERATURE_OPTIONS],
  ["maxLength", TEXT_MAX_LENGTH_OPTIONS],
  ["storyboardShots", STORYBOARD_SHOT_OPTIONS],
]);

const TEXT_PARAMS = { temperature: 0.8, maxLength: 1024 };

const DEFAULT_PARAMS: Partial<Record<CanvasNodeType, CanvasNodeParams>> = {
  image: { ratio: "1:1", resolution: "高清", count: 1 },
  video: { ratio: "16:9", resolution: "1080P", duration: "5s", motion: "固定" },
  audio: { voice: "旁白女声", duration: "5s" },
  text: TEXT_PARAMS,
  script: TEXT_PARAMS,
  storyboard: { ...TEXT_PARAMS, storyboardShots: 4 },
};

export function defaultSettingsParams(type: CanvasNodeType): CanvasNodeParams {
  return { ...DEFAULT_PARAMS[type] };
}

/** Null for a key that takes any value. */
export function settingOptionsOf(type: CanvasNodeType, key: string): Options | null {
  if (key === "resolution" && type === "video") return VIDEO_RESOLUTION_OPTIONS;
  return OPTIONS.get(key) ?? null;
}

/** The parameters that count: what is saved, where it is one of the options, over the defaults. */
export function settingsParamsOf({
  type,
  data,
}: Pick<CanvasNode, "type" | "data">): CanvasNodeParams {
  const params = defaultSettingsParams(type);
  if (!isRecord(data?.params)) return params;
  for (const [key, value] of Object.entries(data.params)) {
    const isValue = typeof value === "string" || Number.isFinite(value);
    if (isValue && (settingOptionsOf(type, key)?.includes(value) ?? true)) params[key] = value;
  }
  return params;
}

export function applySettingParam(
  current: CanvasNodeParams | undefined,
  key: string,
  value: string | number,
): CanvasNodeParams {
  return { ...current, [key]: value };
}

export function nodeSettingsTitle(type: CanvasNodeType): string {
  return `${CANVAS_TYPE_TEXT[type]}设置`;
}
