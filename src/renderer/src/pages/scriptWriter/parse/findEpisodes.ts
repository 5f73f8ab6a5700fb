import { NUMERAL, readNumber } from "../../../../../shared/chineseNumbers.ts";
import { greetingIn, isGreeting } from "../../../../../shared/smallTalk.ts";
import { hasWords, linesOf, withPlainBreaks } from "../../../../../shared/text.ts";
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { hasPlan } from "../../../../../shared/work/chapterState.ts";
import { type EpisodePart, episodeParts } from "../../../../../shared/work/episodeParts.ts";
import { flattenChapters, volumeOfChapter } from "../../../stores/projects/volumes.ts";
import type { TextSelection } from "../dialogue/passage.ts";
import { looksLike, readsAsScript } from "./fillEpisodes.ts";

const LONGEST_CORRECTION = 400;

/** "第二季", "第2部" or "S2E1" */
const SEASON = new RegExp(`第\\s*(${NUMERAL}+)\\s*[季部]|S(\\d+)(?=\\s*E)`, "g");

export interface FoundEpisodes {
  parts: EpisodePart[];
  /** What stands beside them and is the open episode's. */
  own: string;
}

const NOTHING: FoundEpisodes = { parts: [], own: "" };

/**
 * What a text has for several episodes, or for another one than is open. What it has for the open one alone goes
 * there as it is, unless it may be a plan of it: only the creator can say that.
 */
export function findEpisodes(
  script: string,
  pastes: readonly TextSelection[],
  project: Project,
  open: Chapter,
): FoundEpisodes {
  const chapters = flattenChapters(project).map(({ chapter }) => chapter);
  const season = volumeOfChapter(project.volumes, open.id)?.chapters ?? [];
  const hasText = (number: number) =>
    [chapters, season].some((all) => all[number - 1]?.content.trim());
  const partsOf = (text: string) =>
    inSeason(episodeParts(text, chapters.length, "集", hasText), project, open).map(withoutTalk);
  const isOpens = ({ number }: EpisodePart) => chapters[number - 1]?.id === open.id;
  const isOwn = (part: EpisodePart) =>
    isOpens(part) && (open.content.trim() !== "" || looksLike([part]) === "text");
  const hasOthers = (text: string) => !partsOf(text).every(isOwn);
  const stored = withPlainBreaks(open.content).trim();
  const below = script.startsWith(stored) ? stored.length : 0;
  const { start, end } = broughtIn(script, pastes, below, hasOthers);
  const text = script.slice(start, end);
  const parts = withoutMentions(partsOf(text), text);
  const besideThem = (own = "") =>
    [script.slice(0, start), own, script.slice(end)]
      .map((each) => each.trim())
      .filter(Boolean)
      .join("\n\n");
  const [first, ...others] = parts;
  if (!first) return NOTHING;
  if (!isOpens(first)) {
    const { above = "" } = parts.find((part) => part.above) ?? {};
    // Below a stored text, what nobody saw pasted goes on with it.
    const own = readsAsScript(above) || (below > 0 && pastes.length === 0) ? above : "";
    return { parts: parts.map((part) => without(own, part)), own: besideThem(own) };
  }
  if (others.length === 0) return isPlanOf(open, first) ? { parts, own: besideThem() } : NOTHING;
  const isScriptAbovePlans = looksLike([first]) === "text" && looksLike(others) !== "text";
  return isScriptAbovePlans
    ? { parts: others, own: besideThem(first.text) }
    : { parts, own: besideThem() };
}

/** The text without the open episode's own: what was pasted beside that, or else stands below the stored one. */
function broughtIn(
  script: string,
  pastes: readonly TextSelection[],
  below: number,
  hasOthers: (text: string) => boolean,
): TextSelection {
  const whole = { start: 0, end: script.length };
  const first = pastes.findIndex(
    ({ start, end }) => end > below && hasOthers(script.slice(start, end)),
  );
  const brought = pastes[first] ?? { ...whole, start: below };
  // An answer may be copied piece by piece.
  const end = pastes
    .slice(first + 1)
    .reduce(
      (end, next) => (script.slice(end, next.start).trim() ? end : Math.max(end, next.end)),
      brought.end,
    );
  const isBeside = !hasOthers(script.slice(0, brought.start) + script.slice(end));
  return isBeside ? { start: brought.start, end } : whole;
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
    one &&
    readsAsScript(one.told) &&
    told.length < longest / 10 &&
    Math.abs(number - one.number) === 1;
  const isOne = one && told.length > 1 && told.every((part) => part === one || isMentioned(part));
  return isOne ? [{ ...one, above: "", text: text.trim(), told: text.trim() }] : parts;
}

const isPlanOf = ({ synopsis, beats, content }: Chapter, part: EpisodePart) =>
  hasPlan({ synopsis, beats }) &&
  !content.trim() &&
  looksLike([part]) !== "text" &&
  part.told.length <= LONGEST_CORRECTION;

const without = (above: string, part: EpisodePart): EpisodePart =>
  above && part.above ? { ...part, above: "", text: part.text.slice(above.length) } : part;

/** The next season's episodes may be counted from 1 again: those of the season that the text names, or open. */
function inSeason(parts: EpisodePart[], { volumes }: Project, open: Chapter): EpisodePart[] {
  const { above = "", text = "" } = parts.find((part) => part.text) ?? {};
  const said = above + linesOf(text.slice(above.length))[0];
  const named = volumes.findLast(({ title }) => title && said.includes(title));
  const [, one, counted = one] = [...said.matchAll(SEASON)].at(-1) ?? [];
  const season =
    named ?? (counted ? volumes[readNumber(counted) - 1] : volumeOfChapter(volumes, open.id));
  const [first, last] = [parts[0]?.number ?? 0, parts.at(-1)?.number ?? 0];
  const before = volumes
    // One that isn't there yet follows all others.
    .slice(0, season && volumes.indexOf(season))
    .reduce((count, { chapters }) => count + chapters.length, 0);
  const length = season?.chapters.length ?? 0;
  const isWholeWork = first === 1 && last === before + length;
  const countsOn = first <= length + 1 && parts.every(({ number }, at) => number === first + at);
  const isOfSeason = named || counted || (!isWholeWork && (last <= length || countsOn));
  const shift = isOfSeason && first <= before ? before : 0;
  return parts.map((part) => ({ ...part, number: part.number + shift, volumeId: season?.id }));
}
