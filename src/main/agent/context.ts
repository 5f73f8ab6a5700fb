import { isOnlyPlanned } from "../../shared/chapterState.ts";
import { PROJECT_KIND_META } from "../../shared/kinds.ts";
import { cutText } from "../../shared/text.ts";
import type {
  Chapter,
  CharacterCard,
  CharacterRole,
  Project,
  Volume,
} from "../../shared/types/project.ts";
import { byOrder } from "./chapters.ts";
import { LEDGER_WORD, openEntries } from "./ledger.ts";
import { KIND_UNIT, trimToBudget } from "./prompts/shared.ts";

/** Characters that the two trimmed layers may take; their headings come on top. */
const DEFAULT_BUDGET = { setting: 3000, ledger: 2000 };

const ROLES: Record<CharacterRole, { word: string; weight: number }> = {
  protagonist: { word: "主角", weight: 3 },
  antagonist: { word: "反派", weight: 2 },
  supporting: { word: "配角", weight: 1 },
  extra: { word: "路人", weight: 0 },
};

const NOTHING = "（无）";
const FIRST_STATE = "初始状态";

/** What the model has to remember while it writes a chapter. */
export function buildChapterContext(
  project: Project,
  chapter: Chapter,
  volume: Volume,
  budget: Partial<typeof DEFAULT_BUDGET> = {},
): string {
  const { setting, ledger } = { ...DEFAULT_BUDGET, ...budget };
  return [
    buildSettingLayer(project, chapter, volume, setting),
    buildLedgerLayer(project, chapter, ledger),
    buildTaskLayer(project, chapter, volume),
  ].join("\n\n");
}

function buildSettingLayer(
  project: Project,
  chapter: Chapter,
  volume: Volume,
  budget: number,
): string {
  const { globalStyle, cameraLanguage, artDirection } = project.styleBible;
  const head = [`核心设定：${project.premise || NOTHING}`, `全局风格：${globalStyle || NOTHING}`];
  if (project.kind !== "novel") {
    if (cameraLanguage) head.push(`镜头语言：${cameraLanguage}`);
    if (artDirection) head.push(`美术指导：${artDirection}`);
  }

  const cast = pickRelevantCharacters(project, chapter, volume);
  const entries = matchWorldbook(project, chapter, volume);
  const body = joinBlocks([
    head,
    listUnder(
      `出场角色卡（全部${project.characters.length}人，按本章相关优选${cast.length}人）：`,
      cast.map(characterLine),
    ),
    listUnder(
      `世界观相关词条（${entries.length}/${project.worldbook.length}）：`,
      entries.map(({ key, content }) => `· ${key}：${clip(content, 150)}`),
    ),
  ]);
  return `【设定层 · 故事圣经】\n${trimToBudget(body, budget)}`;
}

function characterLine(card: CharacterCard): string {
  const aliases = card.aliases.length > 0 ? `（${card.aliases.join("/")}）` : "";
  const appearance = card.appearance ? `｜外形：${card.appearance}` : "";
  const variations = card.variations.map(({ label, description }) => `${label}:${description}`);
  const looks = variations.length > 0 ? `｜造型[${variations.join("；")}]` : "";
  return `· ${card.name}${aliases}[${roleOf(card).word}]：${card.profile}${appearance}${looks}`;
}

function roleOf({ role }: CharacterCard): { word: string; weight: number } {
  return ROLES[role] ?? ROLES.supporting;
}

function buildLedgerLayer(project: Project, chapter: Chapter, budget: number): string {
  const before = previousChapters(project, chapter, 3);
  const open = openEntries(project);
  const changed = project.characters.filter(
    ({ statusNotes }) => statusNotes && statusNotes !== FIRST_STATE,
  );
  const body = joinBlocks([
    before.length > 0
      ? listUnder("前情提要（最近章节）：", before.map(recapLine))
      : ["前情提要：（本章为开篇章，无前情）"],
    listUnder(
      `未回收伏笔（${open.length} 条，不得与之矛盾，适时推进）：`,
      open.map(
        ({ type, description, chapterRef }) =>
          `· [${LEDGER_WORD[type] ?? LEDGER_WORD.state}] ${description}（${chapterRef}登记）`,
      ),
    ),
    listUnder(
      "角色当前状态：",
      changed.map(({ name, statusNotes }) => `· ${name}：${statusNotes}`),
    ),
  ]);
  return `【台账层 · 连贯性】\n${trimToBudget(body, budget)}`;
}

/** The new chapter goes on where the last one ends: that is told word for word. */
function recapLine({ order, title, summary, content }: Chapter, place: number): string {
  const isLast = place === 0;
  const number = order >= 0 ? `第${order}章` : "";
  const told = summary || (isLast ? "" : clip(content, 120));
  const ending = isLast && content.trim() ? `结尾原文：${clipStart(content.trim(), 300)}` : "";
  return `· ${number}《${title}》：${[told, ending].filter(Boolean).join("\n  ")}`;
}

function buildTaskLayer(project: Project, chapter: Chapter, volume: Volume): string {
  const unit = KIND_UNIT[project.kind].volume;
  const lines = [`本${unit}大纲：${volume.title} —— ${volume.premise || "（无梗概）"}`];
  if (chapter.synopsis) lines.push(`本章梗概：${chapter.synopsis}`);
  const beats = chapter.beats.map((beat, index) => `${index + 1}. ${beat}`);
  lines.push(...listUnder("本章情节拍（逐拍推进，不遗漏）：", beats));
  const scenes = chapter.scenes.map(
    ({ order, title, location, timeOfDay, synopsis }) =>
      `${order}. ${title}｜${location}·${timeOfDay}｜${synopsis}`,
  );
  lines.push(...listUnder("本场次表：", scenes));
  return `【前情与任务】\n${lines.join("\n")}`;
}

/** The cards that matter most for a chapter, best first. */
export function pickRelevantCharacters(
  project: Project,
  chapter: Chapter,
  volume: Volume,
  max = 8,
): CharacterCard[] {
  const here = relevanceText(chapter, volume);
  const [last] = previousChapters(project, chapter, 1);
  const before = last ? `${last.title} ${last.summary}` : "";
  const scoreOf = ({ role, name, aliases, statusNotes }: CharacterCard) => {
    let score = (role === "protagonist" ? 2 : 0) + (statusNotes ? 1 : 0);
    for (const known of [name, ...aliases]) {
      if (known && here.includes(known)) score += 5;
      if (known && before.includes(known)) score += 2;
    }
    return score;
  };
  return project.characters
    .map((card) => ({ card, score: scoreOf(card), weight: roleOf(card).weight }))
    .sort((a, b) => b.score - a.score || b.weight - a.weight)
    .slice(0, max)
    .map(({ card }) => card);
}

/** The worldbook entries that a chapter touches, best first. */
function matchWorldbook(
  project: Project,
  chapter: Chapter,
  volume: Volume,
  max = 8,
): { key: string; content: string; score: number }[] {
  const here = relevanceText(chapter, volume);
  return project.worldbook
    .map(({ key, content }) => {
      let score = 0;
      if (key && here.includes(key)) score += 3;
      if (key && project.premise.includes(key)) score += 1;
      if (content && here.includes(content.slice(0, 30))) score += 1;
      return { key, content, score };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, max);
}

/** The text in which names and keys are looked for. */
function relevanceText(chapter: Chapter, volume: Volume): string {
  const scenes = chapter.scenes.map(
    ({ title, location, synopsis }) => `${title} ${location} ${synopsis}`,
  );
  return [
    chapter.title,
    chapter.synopsis,
    ...chapter.beats,
    ...scenes,
    volume.title,
    volume.premise,
  ]
    .filter(Boolean)
    .join("\n");
}

/** Every chapter in reading order: volumes and chapters by their `order`, however they are stored. */
function chaptersInReadingOrder(project: Project): { volume: Volume; chapter: Chapter }[] {
  return project.volumes
    .toSorted(byOrder)
    .flatMap((volume) => volume.chapters.toSorted(byOrder).map((chapter) => ({ volume, chapter })));
}

/** Up to `count` earlier chapters that say something, nearest first. */
function previousChapters(project: Project, chapter: Chapter, count = 3): Chapter[] {
  const sequence = chaptersInReadingOrder(project).map((place) => place.chapter);
  const position = sequence.findIndex(({ id }) => id === chapter.id);
  return sequence
    .slice(0, Math.max(position, 0))
    .reverse()
    .filter(({ summary, content }) => summary || content)
    .slice(0, count);
}

/** The project in a few lines, for a chat reply. */
export function buildProjectBriefForChat(project: Project, budget = 1500): string {
  const { label, unit } = PROJECT_KIND_META[project.kind];
  const chapters = chaptersInReadingOrder(project).map((place) => place.chapter);
  const written = chapters.filter((chapter) => !isOnlyPlanned(chapter)).length;
  const words = chapters.reduce((sum, { wordCount }) => sum + (wordCount || 0), 0);
  const lines = [
    `【绑定作品】${project.title}（${label}）`,
    `核心设定：${project.premise || NOTHING}`,
    `进度：共 ${chapters.length} ${unit}，已完成 ${written} ${unit}，累计约 ${words} 字`,
  ];

  const current = project.volumes.find((volume) => volume.chapters.some(isOnlyPlanned));
  if (current) lines.push(`当前卷：《${current.title}》—— ${clip(current.premise, 100)}`);
  const latest = chapters.findLast(({ summary }) => summary);
  if (latest) lines.push(`最近进展（${latest.title}）：${clip(latest.summary, 150)}`);
  const open = openEntries(project);
  if (open.length > 0) {
    const descriptions = open.map(({ description }) => description).join("；");
    lines.push(`待回收伏笔 ${open.length} 条，如：${clip(descriptions, 120)}`);
  }
  return trimToBudget(lines.join("\n"), budget);
}

function clip(text: string | undefined, max: number): string {
  if (!text) return "";
  return text.length <= max ? text : `${cutText(text, max)}…`;
}

function clipStart(text: string, max: number): string {
  if (text.length <= max) return text;
  // No half of a character.
  return `…${text.slice(-max).replace(/^[\uDC00-\uDFFF]/, "")}`;
}

/** Nothing at all without items. */
function listUnder(heading: string, items: string[]): string[] {
  return items.length > 0 ? [heading, ...items] : [];
}

function joinBlocks(blocks: string[][]): string {
  return blocks
    .filter((lines) => lines.length > 0)
    .map((lines) => lines.join("\n"))
    .join("\n\n");
}
