/** The colours that a badge, an icon tile or a mark can take. */
export type Tone =
  | "neutral"
  | "primary"
  | "gold"
  | "secondary"
  | "accent"
  | "info"
  | "success"
  | "warning"
  | "danger";

/** The label of a stored value; one that the table doesn't know shows as it is. */
export function labelOf(table: Readonly<Record<string, string>>, value: string): string {
  return Object.hasOwn(table, value) ? (table[value] ?? value) : value;
}

/** The tone of a stored value, neutral for one that the table doesn't know. */
export function toneOf(table: Readonly<Record<string, Tone>>, value: string): Tone {
  return Object.hasOwn(table, value) ? (table[value] ?? "neutral") : "neutral";
}
