const DIGITS = "零一二三四五六七八九";

/** Digits, or Chinese numerals up to 99; 0 for anything else. */
export function cnNumber(text: string): number {
  const number = text.trim();
  if (/^\d+$/.test(number)) return Number(number);
  const [, tens, ones] = /^([一二三四五六七八九]?)十([一二三四五六七八九]?)$/.exec(number) ?? [];
  if (tens === undefined || ones === undefined) {
    return number.length === 1 ? Math.max(0, DIGITS.indexOf(number)) : 0;
  }
  return (tens ? DIGITS.indexOf(tens) : 1) * 10 + (ones ? DIGITS.indexOf(ones) : 0);
}

/** A name or a title without the brackets around it; "《归岛》（上）" has none around all of it. */
export function withoutBrackets(name: string): string {
  if (/^[《「『<][^》」』>]*[》」』>]./.test(name)) return name.trim();
  return name
    .replace(/^[《「『<]/, "")
    .replace(/[》」』>]$/, "")
    .trim();
}

/**
 * Reads a heading of a model's reply by the first form that fits, which has the number and the title as
 * its groups. The number is 0 when it can't be read.
 */
export function readNumberedHeading(
  line: string,
  forms: readonly RegExp[],
): { index: number; title: string } | null {
  const text = line.replaceAll("**", "").trim();
  for (const form of forms) {
    const [, number, title] = form.exec(text) ?? [];
    if (number === undefined || title === undefined) continue;
    return { index: cnNumber(number), title: withoutBrackets(title) };
  }
  return null;
}
