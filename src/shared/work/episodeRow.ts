import { NUMERAL, readNumber } from "../chineseNumbers.ts";
import { hasWords, wordsOf } from "../text.ts";
import { type CountedLine, readCounted } from "./countedLine.ts";
import { isTitle } from "./episodeHeading.ts";
import { isScript, sceneHeadings } from "./sceneHeadings.ts";

export type Unit = "集" | "章";

type Line = CountedLine & { place: number };

/** A line that an episode begins with, and what stands below it. */
export type Episode = Line & { heading: string; below: string };

/**
 * The lines that count a text's episodes in rising order. Of several such rows the one counts that tells most in
 * most lines; none of two seasons.
 */
export function episodesIn(
  lines: readonly string[],
  known: number,
  unit: Unit,
  hasText: (number: number) => boolean,
): Episode[] {
  const text = lines.join("");
  const counted = lines.flatMap((line, place): Line[] => {
    const read = readCounted(line);
    return read ? [{ ...read, place }] : [];
  });
  const isNamed = ({ way }: CountedLine) => way === unit;
  const named = counted.filter(isNamed).length;
  // An outline may name a scene here and there.
  const isOfScenes = isScript(text) && 2 * sceneHeadings(lines).length >= named;
  const beginnings = counted.filter(
    (line) => isSingle(line) && (!isOfScenes || (isNamed(line) && isTitle(line.rest))),
  );
  // Characters, wishes and shots are numbered, too: the text has to say that these are episodes.
  const counts = countsIn(text).add(known > 3 && named === 0 ? known : 0);
  const isOfEpisodes = (row: readonly Episode[]) => {
    const [first] = row;
    if (!first || isNamed(first)) return true;
    const above = lines.slice(Math.max(0, first.place - 8), first.place).join("");
    return row.length > 1 && (counts.has(row.at(-1)?.number ?? 0) || NAMES_EPISODES.test(above));
  };
  const told = [...new Set(beginnings.map(({ way }) => way))]
    .map((way) => beginnings.filter((line) => line.way === way).filter(isNew))
    .map((alike) => risingRow(withTexts(lines, alike)))
    .filter((row) => isTold(row) && isOfEpisodes(row));
  const [row = []] = told.toSorted((a, b) => lengthOf(b) * b.length - lengthOf(a) * a.length);
  const [first] = row;
  if (!first) return unit === "集" ? announcedIn(lines) : [];
  const headings = beginnings.filter(({ place }) => place >= first.place);
  if (isOfScenes && !countOn(headings, hasText)) return [];
  // "第4-12集：保持不变" ends the episode above; whatever else is told of several stays with it.
  const ends = counted.filter(
    (line) => line.way === first.way && !isSingle(line) && wordsOf(line.rest).length < 9,
  );
  const all = [...row, ...ends].toSorted((a, b) => a.place - b.place);
  return withTexts(lines, all).filter(isSingle);
}

const isSingle = ({ number, last }: CountedLine) => number === last;

/** The headings of a script leave out only what has its text already. */
function countOn(headings: readonly Line[], hasText: (number: number) => boolean): boolean {
  let next = headings[0]?.number ?? 0;
  return headings.every(({ number }) => {
    while (next < number && hasText(next)) next += 1;
    next += 1;
    return number === next - 1;
  });
}

/** An answer that was cut off begins its last episode again. "第2集改一下：" stands right above its heading. */
const isNew = ({ number, place }: Line, at: number, alike: readonly Line[]) =>
  alike[at - 1]?.number !== number || place - (alike[at - 1]?.place ?? 0) < 3;

interface Row {
  worth: number;
  row: Episode[];
}

const better = (a: Row, b: Row) => (b.worth > a.worth ? b : a);

/** Those in rising order that tell most, less what they leave out: an episode may recall others. */
function risingRow(alike: readonly Episode[]): Episode[] {
  let best: Row = { worth: 0, row: [] };
  /** By their last number. Each counts what it leaves out above, too, so that they compare. */
  const rows: Row[] = [];
  let above = 0;
  for (const line of alike) {
    const length = lengthOf([line]);
    const before = rows.slice(0, line.number).reduce(better, { worth: above, row: [] });
    const next = { worth: before.worth + 2 * length, row: [...before.row, line] };
    rows[line.number] = better(next, rows[line.number] ?? next);
    above += length;
    best = better(best, { ...next, worth: next.worth - above });
  }
  // Else there are two seasons.
  return lengthOf(best.row) > (2 / 3) * above ? best.row : [];
}

const withTexts = (lines: readonly string[], row: readonly Line[]) =>
  row.map((line, at): Episode => {
    const [heading = "", ...below] = lines.slice(line.place, row[at + 1]?.place);
    return { ...line, heading, below: textOf(below) };
  });

/** "第3集改成这样：", and below it nothing but that episode. */
function announcedIn(lines: readonly string[]): Episode[] {
  const place = lines.findIndex(hasWords);
  const [heading = "", ...below] = lines.slice(place);
  const numbers = new Set(
    Array.from(heading.matchAll(MENTION), ([, each = ""]) => readNumber(each)),
  );
  const [number] = numbers;
  if (!number || numbers.size > 1 || !/[：:]\s*$/.test(heading)) return [];
  return [{ way: "集", number, last: number, rest: "", place, heading, below: textOf(below) }];
}

const MENTION = new RegExp(`第\\s*(${NUMERAL}+)\\s*[集话話]`, "g");

/** How much they tell: titles hardly count. */
const lengthOf = (row: readonly Episode[]) =>
  row.reduce((sum, { rest, below }) => sum + (tells(rest) ? rest.length : 1) + below.length, 0);

/** "共24集" or "集数：24", not "第24集" or "前24集" */
const COUNTS = new RegExp(
  `(?<![第前后每](?:${NUMERAL}|[-–—~～至到、\\s]){0,9})(?<!${NUMERAL})(${NUMERAL}+)\\s*[集话章]|集数[^\\p{L}\\p{N}\\n]{1,6}(\\d+)`,
  "gu",
);

const countsIn = (text: string) =>
  new Set([...text.matchAll(COUNTS)].map(([, one = "", other = one]) => readNumber(other)));

/** Says that the lines below count episodes: "分集大纲", or a table's "集数". */
const NAMES_EPISODES = /分集|集[数次](?![^\p{L}\n]*\d)|^\W*集\s*[|\t]/mu;

/** Whether a line says more than a title. */
export const tells = (line: string) => line.endsWith("。") || wordsOf(line).length > 12;

/** A list of the contents has titles alone, and its last one the rest of the text. */
function isTold(row: readonly Episode[]): boolean {
  const [last, ...others] = row.toReversed();
  if (row.some(({ rest }) => tells(rest)) || others.some(({ below }) => below)) return true;
  // Unless all others are said to stay: "第1集 归岛（不变）".
  const ends = new Set(others.map(({ rest }) => wordsOf(rest).slice(-2)));
  return last?.below !== "" && ends.size <= Math.max(1, others.length / 2);
}

const textOf = (lines: readonly string[]) =>
  lines
    .slice(0, lines.findLastIndex(hasWords) + 1)
    .join("")
    .trimEnd();
