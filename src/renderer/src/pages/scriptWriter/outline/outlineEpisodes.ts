import { linesOf } from "../../../../../shared/text.ts";
import { readNumberedHeading } from "../../../studio/numberedHeading.ts";
import { cleanLine } from "../replyLines.ts";

export interface OutlineEpisode {
  index: number;
  title: string;
  summary: string;
  beats: string[];
  hook: string;
}

/** "## 第 1 集 · 标题", "## EP01 标题" and "## 1. 标题", tried in this order. */
const HEADINGS = [
  /^#{1,4}\s*第\s*([\d一二三四五六七八九十]+)\s*[集话章]\s*[·.、:：\-—]?\s*(.*)$/,
  /^#{1,4}\s*EP\.?\s*(\d+)\s*[·.、:：\-—]?\s*(.*)$/i,
  /^#{1,4}\s*(\d+)\s*[·.、:：]\s*(.+)$/,
];

function parseBeats(text: string): string[] {
  const beats = text.split(/[①-⑩→；;]|->/).map((beat) => beat.trim());
  const told = beats.filter(Boolean);
  return told.length > 1 ? told : [text];
}

function readField(episode: OutlineEpisode, line: string): void {
  const [, label = "", text = ""] = /^([^：:]+)[：:](.*)$/.exec(cleanLine(line)) ?? [];
  const value = text.trim();
  if (!value) return;
  switch (label.trim().toLowerCase()) {
    case "梗概":
    case "摘要":
    case "一句话":
    case "本集目标":
      episode.summary ||= value;
      break;
    case "节拍":
    case "节奏":
    case "beat":
      episode.beats = parseBeats(value);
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
  for (const line of linesOf(markdown)) {
    const heading = readNumberedHeading(line, HEADINGS);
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
