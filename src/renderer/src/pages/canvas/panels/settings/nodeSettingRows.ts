import type { CanvasFreeType } from "../../../../../../shared/types/canvas.ts";
import {
  AUDIO_VOICE_OPTIONS,
  IMAGE_COUNT_OPTIONS,
  MEDIA_DURATION_OPTIONS,
  MEDIA_RATIO_OPTIONS,
  MEDIA_RESOLUTION_OPTIONS,
  STORYBOARD_SHOT_OPTIONS,
  TEXT_MAX_LENGTH_OPTIONS,
  TEXT_TEMPERATURE_OPTIONS,
  VIDEO_MOTION_OPTIONS,
  VIDEO_RESOLUTION_OPTIONS,
} from "./nodeSettings.ts";

export interface NodeSettingRow {
  /** In the node's parameters. */
  key: string;
  label: string;
  /** The accessible name of the control. */
  name: string;
  control: "chips" | "list";
  options: readonly (string | number)[];
  /** What an option shows; without it the option itself. */
  textOf?: (option: string | number) => string;
  /** Two such rows share a line. */
  half?: boolean;
}

const RESOLUTION_TEXT: Record<string, string> = { 标准: "标准 · 1024", 高清: "高清 · 2048" };

const TEXT_ROWS: NodeSettingRow[] = [
  {
    key: "temperature",
    label: "温度",
    name: "生成温度",
    control: "list",
    options: TEXT_TEMPERATURE_OPTIONS,
    half: true,
  },
  {
    key: "maxLength",
    label: "最大长度",
    name: "最大长度",
    control: "list",
    options: TEXT_MAX_LENGTH_OPTIONS,
    half: true,
  },
];

/** What a generation of each type takes beside its model, in the order shown. */
export const NODE_SETTING_ROWS: Record<CanvasFreeType, NodeSettingRow[]> = {
  image: [
    {
      key: "ratio",
      label: "比例",
      name: "图片比例",
      control: "chips",
      options: MEDIA_RATIO_OPTIONS,
    },
    {
      key: "resolution",
      label: "分辨率",
      name: "图片分辨率",
      control: "list",
      options: MEDIA_RESOLUTION_OPTIONS,
      textOf: (option) => RESOLUTION_TEXT[option] ?? String(option),
      half: true,
    },
    {
      key: "count",
      label: "生成数量",
      name: "生成数量",
      control: "chips",
      options: IMAGE_COUNT_OPTIONS,
      textOf: (option) => `${option} 张`,
      half: true,
    },
  ],
  video: [
    {
      key: "ratio",
      label: "比例",
      name: "视频比例",
      control: "chips",
      options: MEDIA_RATIO_OPTIONS,
    },
    {
      key: "resolution",
      label: "分辨率",
      name: "视频分辨率",
      control: "chips",
      options: VIDEO_RESOLUTION_OPTIONS,
      half: true,
    },
    {
      key: "duration",
      label: "时长",
      name: "视频时长",
      control: "chips",
      options: MEDIA_DURATION_OPTIONS,
      half: true,
    },
    {
      key: "motion",
      label: "运镜方案",
      name: "运镜方案",
      control: "list",
      options: VIDEO_MOTION_OPTIONS,
    },
  ],
  audio: [
    {
      key: "voice",
      label: "音色",
      name: "音色",
      control: "list",
      options: AUDIO_VOICE_OPTIONS,
      half: true,
    },
    {
      key: "duration",
      label: "时长",
      name: "音频时长",
      control: "chips",
      options: MEDIA_DURATION_OPTIONS,
      half: true,
    },
  ],
  text: TEXT_ROWS,
  script: TEXT_ROWS,
  storyboard: [
    ...TEXT_ROWS,
    {
      key: "storyboardShots",
      label: "每场镜头数",
      name: "每场镜头数",
      control: "chips",
      options: STORYBOARD_SHOT_OPTIONS,
      textOf: (option) => `${option} 镜`,
    },
  ],
  resource: [],
};
