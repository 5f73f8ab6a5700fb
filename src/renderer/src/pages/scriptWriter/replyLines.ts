import { collapseBlanks, cutText } from "../../../../shared/text.ts";

/** A text on one line, cut with "…" where it is longer than `max`. */
export function clip(text: string | undefined, max: number): string {
  const line = collapseBlanks(text ?? "").trim();
  return line.length > max ? `${cutText(line, max)}…` : line;
}

/** A line of a model's reply without its list marker, quote marker and bold marks, taken off in this order. */
export function cleanLine(line: string): string {
  return line
    .replace(/^\s*(?:[-*•·]|\d+[.、)])\s+/, "")
    .replace(/^>\s*/, "")
    .replaceAll("**", "")
    .trim();
}
