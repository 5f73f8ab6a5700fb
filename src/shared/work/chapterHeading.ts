import { NUMERAL } from "../chineseNumbers.ts";

const LONGEST_TITLE = 30;

/** "《长夜灯塔》第七章" or "《第七章" at the beginning of a line. */
export const chapterNumber = (unit: string) =>
  new RegExp(`^(?:《[^》]*》\\s*|《)?第\\s*${NUMERAL}+\\s*${unit}`);

/** Whether a line is the heading of a chapter: "第七章 觉醒", but no sentence about one. */
export function isChapterHeading(line: string, unit = "[章集话]"): boolean {
  const [number] = chapterNumber(unit).exec(line) ?? [];
  const isShort = number !== undefined && line.length <= number.length + LONGEST_TITLE;
  return isShort && !/[。，；：…]$/.test(line);
}
