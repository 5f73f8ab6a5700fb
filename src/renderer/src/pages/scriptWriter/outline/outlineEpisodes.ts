import { cleanLine, withoutBrackets } from "../replyLines.ts";

export interface OutlineEpisode {
  index: number;
  title: string;
  summary: string;
  beats: string[];
  hook: string;
}

const DIGITS = "零一二三四五六七八九";

/** Digits, or Chinese numerals up to 99; 0 for anything else. */
export function cnNumber(text: string): number {
  const number = text.trim();
  if (/^\d+$/.test(number)) return Number(number);
  const [, tens, ones] = /^([一二三四五六七八九]?)十([一二三四五六七八九]?)$/.exec(number) ?? [];
  if (tens === undefined || ones === undefined) {
    return number.length === 1 ? Math.max(0, DIGITS.indexOf(number)) : 0;
  }
  return (tens ? DIGITS.indexOf(tens) : 1) * 10 + (ones ? DIGITS.indexOf(ones) : 0);
}

/** "## 第 1 集 · 标题", "## EP01 标题" and "## 1. 标题", tried in this order. */
const HEADINGS = [
  /^#{1,4}\s*第\s*([\d一二三四五六七八九十]+)\s*[集话章]\s*[·.、:：\-—]?\s*(.*)$/,
  /^#{1,4}\s*EP\.?\s*(\d+)\s*[·.、:：\-—]?\s*(.*)$/i,
  /^#{1,4}\s*(\d+)\s*[·.、:：]\s*(.+)$/,
];

/** The number is 0 when it can't be read. */
function readHeading(line: string): { index: number; title: string } | null {
  const text = line.replaceAll("**", "").trim();
  for (const heading of HEADINGS) {
    const [, number, title] = heading.exec(text) ?? [];
    if (number === undefined || title === undefined) continue;
    return { index: cnNumber(number), title: withoutBrackets(title) };
  }
  return null;
}

function readBeats(text: string): string[] {
  const beats = text.split(/[①-⑩→；;]|->/).map((beat) => beat.trim());
  const told = beats.filter(Boolean);
  return told.length > 1 ? told : [text];
}

function readField(episode: OutlineEpisode, line: string): void {
  const [, label, value] = /^([^：:]+?)\s*[：:]\s*(.+)$/.exec(cleanLine(line)) ?? [];
  if (!label || !value) return;
  switch (label.toLowerCase()) {
    case "梗概":
    case "摘要":
    case "一句话":
    case "本集目标":
      episode.summary ||= value;
      break;
    case "节拍":
    case "节奏":
    case "beat":
      episode.beats = readBeats(value);
      break;
    case "钩子":
    case "集尾钩子":
    case "结尾":
    case "悬念":
      episode.hook = value;
  }
}

/** The episodes that an outline's headings name, by number; none in a text without such headings. */
export function parseOutlineEpisodes(markdown: string): OutlineEpisode[] {
  const episodes: OutlineEpisode[] = [];
  for (const line of markdown.split(/\r?\n/)) {
    const heading = readHeading(line);
    const open = episodes.at(-1);
    if (heading) {
      const index = heading.index || episodes.length + 1;
      const title = heading.title || `第 ${index} 集`;
      episodes.push({ index, title, summary: "", beats: [], hook: "" });
    } else if (open) {
      readField(open, line);
    }
  }
  return episodes.sort((a, b) => a.index - b.index);
}
