import { toldIn } from "../../../shared/saysNothing.ts";
import { linesOf } from "../../../shared/text.ts";

export interface ShotPromptInput {
  visual?: string;
  copy?: string;
  transition?: string;
  sound?: string;
  /** As the model wrote it. */
  time?: string;
  ratio: string;
  durationSec: number;
  productName?: string;
  styleHint?: string;
}

const SUBJECT = "主体：";
const SAME_LOOK = "；保持外观、包装、颜色与材质一致，不改变商品形态、不新增画面文字。";

/** A label may stand for several, each with a line of its own. */
const toldInLines = (text = "") => linesOf(text).map(toldIn).filter(Boolean).join("\n");

/** The prompt of one shot for a video model, complete without the rest of the storyboard. */
export function composeShotPrompt(input: ShotPromptInput): string {
  const visual = toldInLines(input.visual);
  const copy = toldInLines(input.copy);
  const transition = toldInLines(input.transition);
  const sound = toldInLines(input.sound);
  const time = toldInLines(input.time);
  const productName = input.productName?.trim();
  const styleHint = input.styleHint?.trim();
  const seconds = Math.max(2, Math.round(input.durationSec));
  return [
    `画面：${visual || "（按分镜脚本补全：场景 / 人物 / 动作 / 景别 / 运镜 / 光线）"}`,
    productName && SUBJECT + productName + SAME_LOOK,
    copy && `字幕 / 文案：${copy}；单行不超过 14 字，放在画面下方安全区，不遮挡主体。`,
    `节奏：${time ? `${time}；` : ""}开场 3 秒内出现钩子，每 2 秒至少一个新信息，镜头运动明确，避免长时间静止空镜。`,
    transition && `转场：${transition}`,
    sound
      ? `声音：${sound}；配音清晰、BGM 不压人声，关键信息后留 0.3 秒静音。`
      : "声音：BGM 与音效服务情绪，人声清晰靠前，不使用未授权版权音乐。",
    "质感：真实实拍电影质感，自然光影，色彩克制；避免塑料感、过度磨皮与 AI 变形。",
    "校验：画面无变形、商品无穿模、字幕可读、声音无爆音。",
    `输出：画幅 ${input.ratio}，时长约 ${seconds} 秒，无平台水印。`,
    styleHint && `风格：${styleHint}`,
  ]
    .filter(Boolean)
    .join("\n");
}

/** The product that a prompt was composed for, if it names one. */
export function productOfPrompt(prompt: string): string | undefined {
  return prompt
    .split("\n")
    .find((line) => line.startsWith(SUBJECT) && line.endsWith(SAME_LOOK))
    ?.slice(SUBJECT.length, -SAME_LOOK.length);
}

/** For shots whose time tells no seconds. */
export const EXPORTED_SHOT_SECONDS = 3;
export const SHOWN_SHOT_SECONDS = 5;

const NUMBER = String.raw`(?<!\d)(\d+(?:\.\d+)?)`;
const UNIT = String.raw`\s*(?:s|秒)`;
const TO = String.raw`\s*[-–—~～至到]\s*`;
/** "0-3s", "0s-3", "0.5 秒至 2 秒" or "4s". */
export const SHOT_SECONDS = new RegExp(
  `${NUMBER}${UNIT}${TO}${NUMBER}|(?:${NUMBER}${TO})?${NUMBER}${UNIT}`,
  "i",
);

const CLOCK = /(?:(\d{1,2}):)?(\d{1,2}):(\d{1,2}(?:\.\d+)?)/g;
const BARE = /^[\d\s.\-–—~～至到]+$/;

/** "00:03-00:07" as "3-7s", and a bare "4" as "4s": a shot lasts seconds. */
function inSeconds(time: string): string {
  const text = time
    .replaceAll("：", ":")
    .replace(CLOCK, (_, hours = 0, minutes, seconds) =>
      String(3600 * Number(hours) + 60 * Number(minutes) + Number(seconds)),
    );
  return BARE.test(text) ? `${text.trim()}s` : text;
}

/** How long a shot lasts by its time text, in whole seconds. */
export function shotDuration({ time }: { time: string }, unknown = EXPORTED_SHOT_SECONDS): number {
  const match = SHOT_SECONDS.exec(inSeconds(time));
  if (!match) return unknown;
  const start = Number(match[1] ?? match[3] ?? 0);
  const end = Number(match[2] ?? match[4]);
  return Math.min(15, Math.max(2, Math.round(end - start)));
}
