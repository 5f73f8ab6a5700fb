const NUMBER = /[0-9一二两三四五六七八九十百千][0-9零〇一二两三四五六七八九十百千]*/;
const BELOW_THOUSAND =
  /^(?:(?<hundreds>[一二两三四五六七八九]?)百)?[零〇]?(?:(?<tens>[一二两三四五六七八九]?)十)?(?<ones>[一二两三四五六七八九]?)$/;

/** The first number in a text, in digits or in numerals below a thousand; NaN without one. */
export function parseIntcn(text: string): number {
  const [number] = NUMBER.exec(text) ?? [];
  if (!number) return Number.NaN;
  if (/^[0-9]+$/.test(number)) return Number(number);
  const parts = BELOW_THOUSAND.exec(number)?.groups;
  if (!parts) return Number.NaN;
  // "百" and "十" alone count one of their kind.
  return digitOf(parts.hundreds, 1) * 100 + digitOf(parts.tens, 1) * 10 + digitOf(parts.ones, 0);
}

function digitOf(numeral: string | undefined, whenLeftOut: number): number {
  if (numeral === undefined) return 0;
  if (numeral === "") return whenLeftOut;
  return numeral === "两" ? 2 : "一二三四五六七八九".indexOf(numeral) + 1;
}
