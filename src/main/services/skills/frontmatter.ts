const PAIR = /^(\s*)([A-Za-z0-9_-]+)\s*:\s*(.*)$/s;
/** The value stands in the lines below: folded into one, or as they are. */
const BLOCK = /^[>|]-?\s*$/;

/**
 * The key and value lines between the two "---" at the top of a SKILL.md. Nothing may stand before
 * the first; the second is looked for from the third line on. There is no nesting.
 */
export function parseFrontmatter(text: string): Record<string, string> {
  const lines = text.split(/\r?\n/);
  const end = lines.findIndex((line, place) => place >= 2 && line.startsWith("---"));
  if (lines[0] !== "---" || end < 0) return {};
  const values = new Map<string, string>();
  const atMargin = new Set<string>();
  for (let place = 1; place < end; place += 1) {
    const [, indent = "", key, value = ""] = PAIR.exec(lines[place] ?? "") ?? [];
    if (key === undefined) continue;
    const isBlock = BLOCK.test(value);
    const below = isBlock ? indentedLines(lines.slice(place + 1, end), indent.length) : [];
    place += below.length;
    if (indent && atMargin.has(key)) continue;
    if (!indent) atMargin.add(key);
    values.set(key, isBlock ? joined(below, value.startsWith(">")) : cleanValue(value));
  }
  return Object.fromEntries(values);
}

function indentedLines(lines: readonly string[], depth: number): string[] {
  const next = lines.findIndex((line) => line.trim() && line.search(/\S/) <= depth);
  return lines.slice(0, next < 0 ? lines.length : next);
}

function joined(lines: readonly string[], isFolded: boolean): string {
  const texts = lines.map((line) => line.trim());
  return isFolded ? texts.filter(Boolean).join(" ") : texts.join("\n").trim();
}

/** Quotes go before the trimming: one with blanks behind it belongs to the text. */
function cleanValue(value: string): string {
  return value.replace(/^['"]/, "").replace(/['"]$/, "").trim();
}
