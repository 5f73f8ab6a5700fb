const PAIR = /^\s*([A-Za-z0-9_-]+)\s*:\s*(.*)$/s;

/**
 * The key and value lines between the two "---" at the top of a SKILL.md. Nothing may stand before
 * the first; the second is looked for from the third line on. There is no nesting.
 */
export function parseFrontmatter(text: string): Record<string, string> {
  const lines = text.split(/\r?\n/);
  const end = lines.findIndex((line, place) => place >= 2 && line.startsWith("---"));
  if (lines[0] !== "---" || end < 0) return {};
  return Object.fromEntries(
    lines.slice(1, end).flatMap((line) => {
      const [, key, value] = PAIR.exec(line) ?? [];
      return key === undefined || value === undefined ? [] : [[key, cleanValue(value)]];
    }),
  );
}

/** Quotes go before the trimming: one with blanks behind it belongs to the text. */
function cleanValue(value: string): string {
  return value.replace(/^['"]/, "").replace(/['"]$/, "").trim();
}
