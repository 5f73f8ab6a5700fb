import { readNumber } from "../../../shared/chineseNumbers.ts";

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
 * its groups. The number is NaN when it can't be read.
 */
export function readNumberedHeading(
  line: string,
  forms: readonly RegExp[],
): { index: number; title: string } | null {
  const text = line.replaceAll("**", "").trim();
  for (const form of forms) {
    const [, number, title] = form.exec(text) ?? [];
    if (number === undefined || title === undefined) continue;
    return { index: readNumber(number), title: withoutBrackets(title) };
  }
  return null;
}
