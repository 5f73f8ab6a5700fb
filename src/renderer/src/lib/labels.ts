/*
 * Turns stored values and page ids into the Chinese labels and the badge tones that the interface
 * shows. The tables are keyed by the shared union types, so a new member of a union doesn't
 * compile until it has its entry here. Values that may lie outside a union go through the lookup
 * functions, which fall back instead of giving undefined.
 */
import type { DoubaoTaskStatus } from "../../../shared/types/doubao.ts";
import type { PipelineStage } from "../../../shared/types/pipeline.ts";
import type {
  CameraMovement,
  ChapterStatus,
  CharacterRole,
  ProjectKind,
  ShotSize,
} from "../../../shared/types/project.ts";
import type { PageId } from "./router.ts";

/** The colours that a badge, an icon tile or a mark can take. */
export type Tone =
  | "neutral"
  | "primary"
  | "gold"
  | "secondary"
  | "accent"
  | "info"
  | "success"
  | "warning"
  | "danger";

/** The label of a stored value; one that the table doesn't know shows as it is. */
export function labelOf(table: Readonly<Record<string, string>>, value: string): string {
  // Only the table's own keys count: "constructor" is found on every plain object's prototype and
  // would otherwise give a function. With CHAPTER_STATUS_TEXT, "final" gives "定稿" and "lost" gives
  // "lost".
  return Object.hasOwn(table, value) ? (table[value] ?? value) : value;
}

/** The tone of a stored value, neutral for one that the table doesn't know. */
export function toneOf(table: Readonly<Record<string, Tone>>, value: string): Tone {
  return Object.hasOwn(table, value) ? (table[value] ?? "neutral") : "neutral";
}

export const PAGE_LABEL: Record<PageId, string> = {
  home: "首页",
  tasks: "任务记录",
  chat: "对话",
  novel: "小说工作室",
  comic: "ridu",
  product: "rarer",
  music: "音乐创作人",
  media: "自媒体工作室",
  canvas: "画布与 Agent",
  docs: "文档与分屏",
  director: "3D 导演台",
  scriptWriter: "剧本编剧",
  capcut: "剪映小助手",
  idea: "灵感构造台",
  outlinePlan: "章纲规划",
  polish: "润色大师",
  promoVideo: "产品宣传片",
  selling: "zudo",
  market: "技能商店",
  mcp: "MCP 商店",
  settings: "设置",
  profile: "个人中心",
  projects: "作品",
  workbench: "工坊",
  account: "账号",
};

/**
 * Not exported: projectKindTone is the way to it, as a kind arrives there as a plain string.
 */
const PROJECT_KIND_TONE: Record<ProjectKind, Tone> = {
  novel: "primary",
  short_drama: "gold",
  comic_drama: "secondary",
};

export function projectKindTone(kind: string): Tone {
  // An unknown kind takes the same tone as comic_drama, not the neutral one that toneOf would
  // give. The check comes first, which is what makes the cast below it hold.
  return Object.hasOwn(PROJECT_KIND_TONE, kind)
    ? PROJECT_KIND_TONE[kind as ProjectKind]
    : "secondary";
}

export const CHAPTER_STATUS_TEXT: Record<ChapterStatus, string> = {
  idea: "创意",
  outlined: "已提纲",
  drafted: "已起草",
  reviewed: "已审校",
  final: "定稿",
};

/**
 * Has the same keys as CHAPTER_STATUS_TEXT, so one status gives both the words and the colour of a
 * badge.
 */
export const CHAPTER_STATUS_BADGE: Record<ChapterStatus, Tone> = {
  idea: "neutral",
  outlined: "primary",
  drafted: "secondary",
  reviewed: "warning",
  final: "success",
};

export const SHOT_SIZE_TEXT: Record<ShotSize, string> = {
  ECU: "大特写",
  CU: "特写",
  MCU: "中特写",
  MS: "中景",
  MFS: "中远景",
  FS: "全景",
  WS: "广角",
  EWS: "远景",
};

export const CAMERA_MOVE_TEXT: Record<CameraMovement, string> = {
  static: "固定",
  pan: "横摇",
  tilt: "纵摇",
  "dolly-in": "推近",
  "dolly-out": "拉远",
  tracking: "跟拍",
  crane: "升降",
  handheld: "手持",
  zoom: "变焦",
  "rack-focus": "移焦",
};

export const CHARACTER_ROLE_TEXT: Record<CharacterRole, string> = {
  protagonist: "主角",
  supporting: "配角",
  antagonist: "反派",
  extra: "龙套",
};

export const STAGE_TEXT: Record<PipelineStage, string> = {
  planning: "规划中",
  generating: "生成中",
  reviewing: "审校中",
  done: "已完成",
  error: "失败",
};

export const TASK_STATUS_TEXT: Record<DoubaoTaskStatus, string> = {
  pending: "待回填",
  running: "生成中",
  done: "已完成",
  error: "失败",
};

/**
 * A pending task takes the warning tone because its label says that a result is still to be filled
 * in.
 */
export const TASK_STATUS_BADGE: Record<DoubaoTaskStatus, Tone> = {
  pending: "warning",
  running: "info",
  done: "success",
  error: "danger",
};
