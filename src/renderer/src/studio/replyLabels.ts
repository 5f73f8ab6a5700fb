/** A line of a model's reply without its list marker, quote marker and bold marks, taken off in this order. */
export function cleanLine(line: string): string {
  return line
    .replace(/^\s*(?:[-*•·]|\d+[.、)])\s+/, "")
    .replace(/^>\s*/, "")
    .replaceAll("**", "")
    .trim();
}

/** "**身份**：渔夫": the label in small letters, and what stands behind it. */
export function readLabel(line: string): { label: string; value: string } | null {
  const [, label, value] = /^([^：:]+)[：:](.*)$/.exec(cleanLine(line)) ?? [];
  if (label === undefined || value === undefined) return null;
  return { label: label.trim().toLowerCase(), value: value.trim() };
}

/**
 * Puts what some models write below a label, as far as the next empty line, behind it. `fieldOf` tells which
 * field a label names.
 */
export function withValuesBehind(
  lines: readonly string[],
  fieldOf: (label: string) => string | undefined,
): string[] {
  /** Each line with what belongs behind it. */
  const rows: { line: string; values: string[] }[] = [];
  /** The field whose label stands alone in the last row. */
  let open: string | undefined;
  for (const line of lines) {
    const read = readLabel(line);
    const field = read ? fieldOf(read.label) : undefined;
    const values = rows.at(-1)?.values ?? [];
    if (open && (!field || field === open) && !line.trim().startsWith("#")) {
      // "Want：" below "欲望：" names the same once more.
      const value = field ? read?.value : cleanLine(line);
      if (value && /[^-—*_]/.test(value)) values.push(value);
      else if (values.length > 0) open = undefined;
    } else {
      rows.push({ line, values: [] });
      open = read?.value ? undefined : field;
    }
  }
  return rows.map(
    ({ line, values }) => line + values.join("；").replace(/([。！？!?…；;])；/g, "$1"),
  );
}
