import type {
  CameraMovement,
  ChapterStatus,
  CharacterRole,
  ShotSize,
} from "../../../../shared/types/project.ts";
import type { Tone } from "../../widgets/tone.ts";

/** What a novel says in the place of every way to scenes and shots. */
export const NO_SCENES = "长篇小说不能拆场，请新建短剧再粘贴";

export const CHAPTER_STATUS_TEXT: Record<ChapterStatus, string> = {
  idea: "创意",
  outlined: "已提纲",
  drafted: "已起草",
  reviewed: "已审校",
  final: "定稿",
};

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
