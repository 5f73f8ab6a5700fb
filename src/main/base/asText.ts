/** The text form of an untyped value; empty for a missing one and for what has no text form. */
export function asText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean"
    ? String(value)
    : "";
}
