import { NUMERAL } from "../../../../../shared/chineseNumbers.ts";
import { hasWords, linesOf } from "../../../../../shared/text.ts";
import type { Chapter } from "../../../../../shared/types/project.ts";
import { readNumberedHeading } from "../../../studio/numberedHeading.ts";
import { readLabel, withValuesBehind } from "../../../studio/replyLabels.ts";

export interface OutlineEpisode {
  index: number;
  title: string;
  summary: string;
  beats: string[];
  hook: string;
}

/** "## 第 1 集 · 标题" or "## 【第1集】标题", "## EP01 标题" and "## 1. 标题", tried in this order. */
const HEADINGS = [
  new RegExp(
    `^#{1,4}[^\\p{L}\\p{N}#]*第\\s*(${NUMERAL}+)\\s*[集话章]\\s*[】\\]]?\\s*[·.、:：|｜\\-—]?\\s*(.*)$`,
    "u",
  ),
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
const fieldOf = (label: string) =>
  FIELDS[label] ?? FIELDS[label.replace(/^(?:本集|剧情|核心)/, "")];

function take(episode: OutlineEpisode, line: string): void {
  const { label, value } = readLabel(line) ?? {};
  const field = label && fieldOf(label);
  if (!field || !value) return;
  if (field === "beats") episode.beats = parseBeats(value);
  else if (field === "hook") episode.hook = value;
  else episode.summary ||= value;
}

/** An episode's plan from what an outline says of it: all but its beats is the synopsis. */
export function planIn(lines: readonly string[]): Pick<Chapter, "synopsis" | "beats"> {
  const beats: string[] = [];
  const synopsis: string[] = [];
  for (const line of withValuesBehind(lines, fieldOf)) {
    const { label = "", value = "" } = readLabel(line) ?? {};
    // "节奏：快" stands in scripts, too.
    if (value && /(?:节拍|beat)$/.test(label)) beats.push(...parseBeats(value));
    else if (/^(?:本集|剧情)?梗概$/.test(label)) synopsis.push(value);
    else synopsis.push(line.replace(/^\s*#+|\*\*/g, "").trim());
  }
  return { synopsis: synopsis.filter(hasWords).join("\n"), beats };
}

/** "**第 1 集 · 标题**" alone in a line heads an episode where nothing else does. */
const BOLD_HEADING = /^\s*\*\*(第[^*]+)\*\*\s*$/;

/** The episodes that an outline's headings name, by number; none in a text without such headings. */
export function parseOutlineEpisodes(markdown: string): OutlineEpisode[] {
  const lines = linesOf(markdown);
  const episodes = episodesUnder(lines);
  if (episodes.length > 0) return episodes;
  return episodesUnder(lines.map((line) => line.replace(BOLD_HEADING, "## $1")));
}

function episodesUnder(lines: readonly string[]): OutlineEpisode[] {
  const episodes: OutlineEpisode[] = [];
  let open: OutlineEpisode | undefined;
  let depth = 0;
  for (const line of withValuesBehind(lines, fieldOf)) {
    const heading = readNumberedHeading(line, HEADINGS);
    const marks = /^\s*(#*)/.exec(line)?.[1]?.length ?? 0;
    if (heading) {
      const index = heading.index || episodes.length + 1;
      const title = heading.title || `第 ${index} 集`;
      open = { index, title, summary: "", beats: [], hook: "" };
      episodes.push(open);
      depth = marks;
    } else if (marks > 0 && marks <= depth) {
      // "## 创作说明" tells of no episode.
      open = undefined;
    } else if (open) {
      take(open, line);
    }
  }
  return episodes.sort((a, b) => a.index - b.index);
}
