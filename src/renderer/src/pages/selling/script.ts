import {
  CHINESE_OR_DIGITS,
  LIST_NUMBER,
  plainLineBreaks,
  withoutListNumber,
} from "../product/replyLines.ts";

export interface SellingScript {
  hook: string;
  points: string[];
  voiceover: string;
  subtitles: string[];
  cta: string;
  /** What the model itself wants to have checked. */
  compliance: string;
  raw: string;
}

type Section = Exclude<keyof SellingScript, "raw">;

/** Tried in this order. */
const SELLING_SECTION_ALIASES: [Section, string[]][] = [
  ["compliance", ["合规提醒", "合规", "风险提醒", "注意事项", "Compliance"]],
  ["subtitles", ["字幕", "屏幕字幕", "Subtitles"]],
  ["voiceover", ["口播", "逐句口播", "台词", "脚本", "Voiceover"]],
  ["points", ["卖点", "核心卖点", "产品卖点", "Points"]],
  ["hook", ["钩子", "开场钩子", "开头钩子", "Hook"]],
  ["cta", ["CTA", "行动号召", "结尾引导", "转化引导"]],
];

/** Blanks inside a name don't matter: "合规 提醒". */
const SECTION_NAMES = SELLING_SECTION_ALIASES.map(([section, names]) => ({
  section,
  pattern: new RegExp(`^(?:${names.map((name) => [...name].join("\\s*")).join("|")})(?<rest>.*)$`),
}));

/** The script of a reply, or null where no section of one is found. */
export function parseSellingScript(reply = ""): SellingScript | null {
  const text = plainLineBreaks(reply).trim();
  const sections: Partial<Record<Section, string>> = {};
  let current: Section | undefined;
  for (const line of text.split("\n")) {
    const opened = matchSellingSection(line);
    if (opened && (opened.section !== current || !opened.numbered)) {
      current = opened.section;
      sections[current] = opened.content;
    } else if (current) {
      sections[current] = `${sections[current]}\n${opened ? opened.content : line}`.trim();
    }
  }
  if (!current) return null;
  const { hook = "", points = "", voiceover = "", subtitles = "", cta = "" } = sections;
  return {
    hook: onOneLine(hook),
    points: parsePointList(points).slice(0, 8),
    voiceover,
    subtitles: cleanListLines(subtitles).slice(0, 20),
    cta: onOneLine(cta),
    compliance: onOneLine(sections.compliance ?? ""),
    raw: text,
  };
}

interface SectionLine {
  section: Section;
  /** Whether a number follows the name, as in "卖点2：": one item of the section among others. */
  numbered: boolean;
  content: string;
}

/** A line that begins with a section's name: in brackets, marked as a heading, or with a colon. */
function matchSellingSection(line: string): SectionLine | undefined {
  const text = withoutNameMarks(line);
  const bracketed = /^【(?<name>[^】]{1,12})】\s*[：:]?(?<content>.*)$/.exec(text)?.groups;
  if (bracketed) {
    const named = findSection(bracketed.name?.replace(/[*`#\s]/g, "") ?? "");
    return named && { ...named, content: bracketed.content?.trim() ?? "" };
  }
  const marked = /^(?:#|\*\*|__)/.test(line.trim());
  if (marked || /^[^：:]{1,12}\s*[：:]/.test(text)) return findSection(text);
}

function withoutNameMarks(line: string): string {
  return line
    .trim()
    .replace(/^#{1,6}\s*/, "")
    .replace(/^\*\s+/, "")
    .replace(/^(\*{1,2}|__|`)(?:(.+?)\1)?/, "$2 ")
    .trim();
}

function findSection(text: string): SectionLine | undefined {
  for (const { section, pattern } of SECTION_NAMES) {
    const rest = pattern.exec(text)?.groups?.rest;
    if (rest === undefined) continue;
    const numbered = STARTS_WITH_NUMBER.test(rest);
    const content = rest.replace(numbered ? ITEM_NUMBER : REST_OF_NAME, "");
    return { section, numbered, content: content.trim() };
  }
}

const STARTS_WITH_NUMBER = new RegExp(`^\\s*${CHINESE_OR_DIGITS}`);

/** "2：", but not the beginning of "3-10s：". */
const ITEM_NUMBER = new RegExp(`^\\s*${CHINESE_OR_DIGITS}+\\s*(?:[：:]|$)`);

/** "文案：" of "口播文案：". What stands behind a blank is content. */
const REST_OF_NAME = /^(?:[^\s：:]{1,10}(?=[\s：:]|$))?\s*[：:]?/;

const onOneLine = (text: string) => text.replace(/\n+/g, " ");

const BEFORE_LIST_NUMBER = new RegExp(`\\s+(?=${LIST_NUMBER})`);

/** One point a line, or several behind numbers. */
function parsePointList(text: string): string[] {
  return text
    .split("\n")
    .flatMap((line) => withoutBullet(line).split(BEFORE_LIST_NUMBER))
    .map((point) => withoutListNumber(point).trim())
    .filter(Boolean);
}

function cleanListLines(text: string): string[] {
  return text
    .split("\n")
    .map((line) => withoutListNumber(withoutBullet(line)).trim())
    .filter(Boolean);
}

const withoutBullet = (line: string) => line.trim().replace(/^[-*•>+]\s*/, "");
