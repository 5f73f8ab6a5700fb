import { greetingIn, isGreeting } from "../../../../../shared/smallTalk.ts";
import { hasWords, linesOf, withPlainBreaks } from "../../../../../shared/text.ts";
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { hasPlan } from "../../../../../shared/work/chapterState.ts";
import { type EpisodePart, episodeParts } from "../../../../../shared/work/episodeParts.ts";
import { flattenChapters, volumeOfChapter } from "../../../stores/projects/volumes.ts";
import type { TextSelection } from "../dialogue/passage.ts";
import { isWritten, looksLike } from "./divideScript.ts";

const LONGEST_CORRECTION = 400;

export interface Division {
  parts: EpisodePart[];
  /** What stands above them and is the open episode's. */
  own: string;
}

/**
 * What a text has for several episodes, or for another one than is open. What it has for the open one alone goes
 * there as it is, unless it may be a plan of it: only the creator can say that.
 */
export function divisionOf(
  script: string,
  pastes: readonly TextSelection[],
  project: Project,
  open: Chapter,
): Division {
  const chapters = flattenChapters(project).map(({ chapter }) => chapter);
  const partsOf = (text: string) =>
    inSeason(episodeParts(text, chapters.length), project, open).map(withoutTalk);
  const isOpens = (part: EpisodePart) => chapters[part.number - 1]?.id === open.id;
  const isOwn = (parts: readonly EpisodePart[]) =>
    parts.every(isOpens) && looksLike(parts) === "text";
  const { start, end } = broughtIn(script, pastes, open, partsOf, isOwn);
  const text = script.slice(start, end);
  const parts = withoutMentions(partsOf(text), text);
  const withOwn = (above = "") =>
    [script.slice(0, start), above, script.slice(end)]
      .map((each) => each.trim())
      .filter(Boolean)
      .join("\n\n");
  const [first, ...others] = parts;
  if (first && !isOpens(first)) {
    const above = scriptAbove(parts);
    return { parts: parts.map((part) => without(above, part)), own: withOwn(above) };
  }
  if (first && isOwn([first]) && others.length > 0 && looksLike(others) !== "text")
    return { parts: others, own: withOwn(first.text) };
  const isAsked = parts.length > 1 || isPlanOf(open, parts);
  return isAsked ? { parts, own: withOwn() } : { parts: [], own: "" };
}

/** The text without the open episode's own: what was pasted beside that, or stands below it. */
function broughtIn(
  script: string,
  pastes: readonly TextSelection[],
  { content }: Chapter,
  partsOf: (text: string) => EpisodePart[],
  isOwn: (parts: readonly EpisodePart[]) => boolean,
): TextSelection {
  const hasOthers = ({ start, end }: TextSelection) => {
    const parts = partsOf(script.slice(start, end));
    return parts.length > 0 && !isOwn(parts);
  };
  const whole = { start: 0, end: script.length };
  const own = withPlainBreaks(content).trim();
  const stored = script.startsWith(own) ? own.length : 0;
  const first = pastes.findIndex((paste) => paste.end > stored && hasOthers(paste));
  const brought = pastes[first] ?? { ...whole, start: headingBelow(script, stored, partsOf) };
  // An answer may be copied piece by piece.
  const end = pastes
    .slice(first + 1)
    .reduce(
      (end, next) => (script.slice(end, next.start).trim() ? end : Math.max(end, next.end)),
      brought.end,
    );
  const isBeside =
    partsOf(script.slice(brought.start, end)).length > 0 &&
    partsOf(script.slice(0, brought.start) + script.slice(end)).length < 2;
  return isBeside ? { start: brought.start, end } : whole;
}

/** What is written below the stored text goes on with it. */
function headingBelow(
  script: string,
  stored: number,
  partsOf: (text: string) => EpisodePart[],
): number {
  const { above = "" } = partsOf(script.slice(stored)).find((part) => part.above) ?? {};
  return stored && above ? script.indexOf(above, stored) + above.length : stored;
}

/** Without what a chat says right above the episodes: "好的，前三集剧本一次性给你：" */
function withoutTalk(part: EpisodePart): EpisodePart {
  const lines = linesOf(part.above);
  const last = lines.findLastIndex(hasWords);
  const said = lines[last] ?? "";
  if (!isGreeting(said) && !/[集话].*[：:]\s*$/.test(said)) return part;
  const above = lines.slice(0, last).filter(hasWords);
  const kept =
    above.length > greetingIn([...above, ""]) ? `${lines.slice(0, last).join("\n")}\n` : "";
  return { ...part, above: kept, text: kept + part.text.slice(part.above.length) };
}

/** "下集预告：第4集……" in an episode's script is a line about the next one. */
function withoutMentions(parts: EpisodePart[], text: string): EpisodePart[] {
  const told = parts.filter((part) => part.told && !part.isUnchanged);
  const longest = Math.max(...told.map((part) => part.told.length));
  const one = told.find((part) => part.told.length === longest);
  const isMentioned = ({ number, told }: EpisodePart) =>
    one && told.length < longest / 10 && Math.abs(number - one.number) === 1;
  const isOne = one && told.length > 1 && told.every((part) => part === one || isMentioned(part));
  return isOne ? [{ ...one, above: "", text: text.trim(), told: text.trim() }] : parts;
}

const isPlanOf = ({ synopsis, beats, content }: Chapter, parts: readonly EpisodePart[]) =>
  hasPlan({ synopsis, beats }) &&
  !content.trim() &&
  looksLike(parts) !== "text" &&
  parts.every(({ told }) => told.length <= LONGEST_CORRECTION);

/** A script that stands above other episodes' is the open one's. */
function scriptAbove(parts: readonly EpisodePart[]): string {
  const above = parts.find((part) => part.above)?.above ?? "";
  return isWritten(above) ? above : "";
}

const without = (above: string, part: EpisodePart): EpisodePart =>
  above && part.above ? { ...part, above: "", text: part.text.slice(above.length) } : part;

/** The next season's episodes may be counted from 1 again: those of the season that the text names, or open. */
function inSeason(parts: EpisodePart[], { volumes }: Project, open: Chapter): EpisodePart[] {
  const { above = "", text = "" } = parts.find((part) => part.text) ?? {};
  const said = above + linesOf(text.slice(above.length))[0];
  const named = volumes.findLast(({ title }) => title && said.includes(title));
  const season = named ?? volumeOfChapter(volumes, open.id);
  const [first, last] = [parts[0]?.number ?? 0, parts.at(-1)?.number ?? 0];
  const before = volumes
    .slice(0, season ? volumes.indexOf(season) : 0)
    .reduce((count, { chapters }) => count + chapters.length, 0);
  const length = season?.chapters.length ?? 0;
  const isWholeWork = first === 1 && last === before + length;
  const countsOn = first <= length + 1 && parts.every(({ number }, at) => number === first + at);
  const isOfSeason = named || (!isWholeWork && (last <= length || countsOn));
  const shift = isOfSeason && first <= before ? before : 0;
  return parts.map((part) => ({ ...part, number: part.number + shift, volumeId: named?.id }));
}
