import {
  fieldReader,
  headingTime,
  plainLineBreaks,
  rawBlock,
  splitByShotHeadings,
} from "../product/replyLines.ts";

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

const readFields = fieldReader(SHOT_FIELD_ALIASES);

export function parseStoryboard(reply = ""): PromoShot[] {
  const shots: PromoShot[] = [];
  for (const block of splitByShotHeadings(plainLineBreaks(reply).split("\n"))) {
    const fields = readFields(block.lines);
    fields.time ||= headingTime(block);
    if (!Object.values(fields).some(Boolean)) continue;
    shots.push({ index: shots.length + 1, ...fields, raw: rawBlock(block) });
  }
  return shots;
}
