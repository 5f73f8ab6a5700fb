/** A line of a model's reply without its list marker, quote marker and bold marks, taken off in this order. */
export function cleanLine(line: string): string {
  return line
    .replace(/^\s*(?:[-*•·]|\d+[.、)])\s+/, "")
    .replace(/^>\s*/, "")
    .replaceAll("**", "")
    .trim();
}
