import { fieldReader, replyLines } from "../../product/replyLines.ts";
import { readShots } from "../../product/shotBlocks.ts";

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
  return readShots(replyLines(reply), reader).map((shot, place) => ({ index: place + 1, ...shot }));
}
