import { NUMERAL, readNumber as numberIn } from "../../../shared/chineseNumbers.ts";

interface Item {
  title: string;
  order: number;
}

/** What a number may be followed by: these stand for chapters or for volumes. */
export type Units = "章集话" | "卷季部";

const NUMERALS = `${NUMERAL}+`;
/** What may follow them is no part of the word; the others may also join two chapters. */
const SENTENCE_MARKS = "。！!？?；;：:";
const END_MARKS = `[${SENTENCE_MARKS}．.、…～~]*`;
const WORD_END = `${END_MARKS}(?:$|[\\s，,]+)`;
const NAME_END = `(?:${WORD_END}|[${SENTENCE_MARKS}]+)`;
/**
 * "第12章写得更紧张" needs no blank. A second number, another chapter's place and a longer word, such as
 * 第二部分, are no wish.
 */
const WISH = "(?=\\p{L})(?!第|[和与跟及到至或]|[之以][前后]|[分团筒题度])";
const BEGINS_WITH_A_NUMBER = new RegExp(`^第?${NUMERALS}(?:[章集话回卷季部《]|$)`);

export function firstWord(argument: string): string {
  return argument.split(/[\s，,]+/).find(Boolean) ?? "";
}

/** The first word without the marks at its end and what is written on after them. */
export function bareWord(argument: string): string {
  const [word = ""] = firstWord(argument).split(new RegExp(`[${SENTENCE_MARKS}]`));
  return word.replace(new RegExp(`${END_MARKS}$`), "");
}

/** What the argument begins with the title of, with or without its number before it. */
export function findByTitle<T extends Item>(
  items: T[],
  argument: string,
  units: Units,
): T | undefined {
  const { numbered, rest } = readNumber(items, argument, units);
  return longestNamed(numbered, rest) ?? longestNamed(items, argument);
}

/** A word names a number only as a whole: "一段打斗戏" is no chapter. */
export function findByNumber<T extends Item>(
  items: T[],
  argument: string,
  units: Units,
): T | undefined {
  const { numbered, rest } = readNumber(items, argument, units);
  return rest.startsWith("《") ? undefined : numbered[0];
}

/** The only one there is must be meant, unless the word names another one by its number. */
export function onlyOne<T extends Item>(items: T[], word: string): T | undefined {
  return items.length === 1 && !BEGINS_WITH_A_NUMBER.test(word) ? items[0] : undefined;
}

/** The items with the number that the argument begins with, one in each volume perhaps. */
function readNumber<T extends Item>(
  items: T[],
  argument: string,
  units: Units,
): { numbered: T[]; rest: string } {
  const form = new RegExp(
    `^(?:第\\s*(${NUMERALS})\\s*[${units}](?:${NAME_END}|(?=《)|${WISH})|(${NUMERALS})(?:${WORD_END}|(?=《)))`,
    "u",
  );
  const [found = "", ordinal, bare] = form.exec(argument) ?? [];
  const number = numberIn(ordinal ?? bare ?? "");
  return {
    numbered: items.filter(({ order }) => order === number),
    rest: argument.slice(found.length),
  };
}

/** Titles may hold blanks, and one may begin with another. */
function longestNamed<T extends Item>(items: T[], text: string): T | undefined {
  return items
    .filter(({ title }) => title && isNamed(title, text))
    .toSorted((a, b) => b.title.length - a.title.length)[0];
}

function isNamed(title: string, text: string): boolean {
  if (text.startsWith(`《${title}》`)) return true;
  return text.startsWith(title) && new RegExp(`^${NAME_END}`).test(text.slice(title.length));
}
