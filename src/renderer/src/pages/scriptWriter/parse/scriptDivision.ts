import { greetingIn, isGreeting } from "../../../../../shared/smallTalk.ts";
import { hasWords, linesOf, sharedEnds, withPlainBreaks } from "../../../../../shared/text.ts";
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { hasPlan } from "../../../../../shared/work/chapterState.ts";
import { type EpisodePart, episodeParts } from "../../../../../shared/work/episodeParts.ts";
import { staysMostly } from "../../../../../shared/work/keptTexts.ts";
import { flattenChapters, volumeOfChapter } from "../../../stores/projects/volumes.ts";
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
export function divisionOf(script: string, project: Project, open: Chapter): Division {
  const chapters = flattenChapters(project).map(({ chapter }) => chapter);
  const partsOf = (text: string) => {
    const parts = inSeason(episodeParts(text, chapters.length), project, open);
    return withoutMentions(parts.map(withoutTalk), text);
  };
  const isOpens = ([first]: readonly EpisodePart[]) =>
    chapters[(first?.number ?? 0) - 1]?.id === open.id;
  const whole = partsOf(script);
  const known = ownIn(script, open);
  const below = known ? partsOf(script.slice(known.length)) : whole;
  // A script of all episodes begins with the open one's, too.
  const isWhole = isOpens(whole) && looksLike(whole) === looksLike(below);
  const { parts, own } = isWhole ? { parts: whole, own: "" } : { parts: below, own: known };
  if (!isOpens(parts)) return withoutOwn(parts, own, open);
  return parts.length > 1 || isPlanOf(open, parts) ? { parts, own } : { parts: [], own };
}

/** The open episode's text, also where some of it was rewritten, if others were pasted below it. */
function ownIn(script: string, { content }: Chapter): string {
  const text = withPlainBreaks(content).trim();
  const at = script.indexOf(endingOf(text));
  const end = at < 0 ? sharedEnds(text, script).start : at + endingOf(text).length;
  const own = script.slice(0, end);
  return text && script.slice(end).trim() && staysMostly(text, own) ? own : "";
}

const endingOf = (text: string) => text.slice(-40);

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

/** Whoever pastes below the open episode's text doesn't mean that for another one, though it isn't saved yet. */
function withoutOwn(parts: EpisodePart[], own: string, { content }: Chapter): Division {
  const above = parts.find((part) => part.above)?.above ?? "";
  const isOwn = own ? !own.endsWith(endingOf(withPlainBreaks(content).trim())) : isWritten(above);
  if (!isOwn) return { parts, own };
  const rest = parts.map((part) =>
    part.above ? { ...part, above: "", text: part.text.slice(above.length) } : part,
  );
  return { parts: rest, own: own + above };
}

/** The next season's episodes may be counted from 1 again: those of the season that is named above them, or open. */
function inSeason(parts: EpisodePart[], { volumes }: Project, open: Chapter): EpisodePart[] {
  const above = parts.find((part) => part.above)?.above ?? "";
  const named = volumes.find(({ title }) => title && above.includes(title));
  const season = named ?? volumeOfChapter(volumes, open.id);
  const before = volumes
    .slice(0, season ? volumes.indexOf(season) : 0)
    .reduce((count, { chapters }) => count + chapters.length, 0);
  const [first = 0, last = 0] = [parts[0]?.number, parts.at(-1)?.number];
  const length = season?.chapters.length ?? 0;
  // More than a season has are counted through all of them.
  if (!season || first > before || last > (first === 1 ? Math.max(before, length) : length))
    return parts;
  return parts.map((part) => ({ ...part, number: part.number + before }));
}
