import { fieldReader, replyLines } from "../../product/replyLines.ts";
import { readShotBlocks } from "../../product/shotBlocks.ts";

export interface PromoShot {
  index: number;
  time: string;
  visual: string;
  copy: string;
  transition: string;
  sound: string;
  raw: string;
}

const SHOT_FIELD_ALIASES = {
  time: ["时间", "时长", "时间段", "Time"],
  visual: ["画面", "镜头画面", "视觉", "内容", "Visual"],
  copy: ["文案", "字幕", "台词", "旁白", "口播", "Copy"],
  transition: ["转场", "过渡", "剪辑", "Transition"],
  sound: ["音效", "声音", "配乐", "音乐", "Sound"],
};

const reader = fieldReader(SHOT_FIELD_ALIASES);

export function parseStoryboard(reply = ""): PromoShot[] {
  return readShotBlocks(replyLines(reply), reader)
    .filter(({ raw, ...fields }) => Object.values(fields).some(Boolean))
    .map((shot, position) => ({ index: position + 1, ...shot }));
}
