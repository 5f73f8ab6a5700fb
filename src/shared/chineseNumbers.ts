// For patterns.

/** A digit, also a wide one, or a numeral. */
export const NUMERAL = "[0-9０-９〇零一二两三四五六七八九十百千]";
/** Of numbers that a name follows at once, as in "角色一千寻". */
export const SMALL_NUMERAL = "[0-9０-９一二三四五六七八九十]";

const NUMERALS = "〇一二三四五六七八九零两";
const VALUES = "012345678902";
const WITH_PLACES = /^(?:(\d?)千)?0?(?:(\d?)百)?0?(?:(\d?)十)?0?(\d?)$/;

/** A whole number in digits, or in numerals below ten thousand; NaN for anything else. */
export function readNumber(text: string): number {
  const number = text.normalize("NFKC").trim();
  const written = number.replace(/./gu, (each) => VALUES[NUMERALS.indexOf(each)] ?? each);
  if (/^\d+$/.test(written)) {
    // "一〇一" names its digits, "一二" doesn't.
    const isNamed = number.length === 1 || /^\d+$|[〇零]/.test(number);
    return isNamed ? Number(written) : Number.NaN;
  }
  const parts = written && WITH_PLACES.exec(written)?.slice(1);
  if (!parts) return Number.NaN;
  // "百" and "十" alone count one of their kind.
  const values = parts.map((digit, place) => Number(digit || (digit === "" && place < 3)));
  return values.reduce((sum, value, place) => sum + value * 10 ** (3 - place), 0);
}

/**
 * How many of them a text wants, at most: "12集", "十二个集" and "集数：12", but not "第12集", "前5集", "每5集",
 * "一集" or "黄金三章". 0 where it doesn't say.
 */
export function countIn(text: string, unit: string): number {
  const counts = new RegExp(
    `(?<![第前每金]\\s?|${NUMERAL})${NUMERAL}+(?=\\s?个?(?:${unit}))|(?<=(?:${unit})数[：:]?\\s?)${NUMERAL}+`,
    "gi",
  );
  const most = (text.match(counts) ?? []).reduce(
    (before, each) => Math.max(before, readNumber(each) || 0),
    0,
  );
  return most > 1 ? most : 0;
}
