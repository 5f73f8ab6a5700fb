import { boundText, CANVAS_TEXT_LIMIT } from "../../../../shared/canvas/limits.ts";

/** An operation as it came: any field may be missing or of another kind. */
export type RawOp = Readonly<Record<string, unknown>>;

/** What is no text counts as an empty one. */
export function clampText(value: unknown, limit = CANVAS_TEXT_LIMIT): string {
  return typeof value === "string" ? boundText(value, limit) : "";
}

/** What an operation calls a node or an edge, for the sentence that it can't be found. */
export function nameIn(value: unknown, fallback: string): string {
  return typeof value === "string" && value ? value : fallback;
}
