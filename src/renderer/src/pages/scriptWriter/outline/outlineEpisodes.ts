import { linesOf } from "../../../../../shared/text.ts";
import { readNumberedHeading } from "../../../studio/numberedHeading.ts";
import { readLabel, withValuesBehind } from "../../../studio/replyLabels.ts";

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

const FIELDS: Record<string, "summary" | "beats" | "hook"> = {
  梗概: "summary",
  摘要: "summary",
  一句话: "summary",
  本集目标: "summary",
  节拍: "beats",
  节奏: "beats",
  beat: "beats",
  钩子: "hook",
  集尾钩子: "hook",
  结尾: "hook",
  悬念: "hook",
};
const fieldOf = (label: string) => FIELDS[label];

function take(episode: OutlineEpisode, line: string): void {
  const { label, value } = readLabel(line) ?? {};
  const field = label && fieldOf(label);
  if (!field || !value) return;
  if (field === "beats") episode.beats = parseBeats(value);
  else if (field === "hook") episode.hook = value;
  else episode.summary ||= value;
}

/** The episodes that an outline's headings name, by number; none in a text without such headings. */
export function parseOutlineEpisodes(markdown: string): OutlineEpisode[] {
  const episodes: OutlineEpisode[] = [];
  for (const line of withValuesBehind(linesOf(markdown), fieldOf)) {
    const heading = readNumberedHeading(line, HEADINGS);
    const open = episodes.at(-1);
    if (heading) {
      const index = heading.index || episodes.length + 1;
      const title = heading.title || `第 ${index} 集`;
      episodes.push({ index, title, summary: "", beats: [], hook: "" });
    } else if (open) {
      take(open, line);
    }
  }
  return episodes.sort((a, b) => a.index - b.index);
}
