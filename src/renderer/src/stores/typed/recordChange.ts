import { isRecord } from "../../../../shared/isRecord.ts";
import { isSame } from "../../../../shared/isSame.ts";
import { isWithin } from "../../../../shared/work/keptTexts.ts";

/** What changed in a value: another one took its place, or none did, or parts of it changed. */
export type Change = { now?: unknown; over?: unknown } | { parts: Record<string, Change> };

type Parts = Record<string, unknown>;

/** A record by its fields, a list of records by their ids; null for anything else. */
function partsOf(value: unknown): Parts | null {
  if (isRecord(value)) return value;
  if (!Array.isArray(value) || !value.every((entry) => typeof entry?.id === "string")) return null;
  return Object.fromEntries(value.map((entry) => [entry.id, entry]));
}

/** Null when nothing changed: what only moved within a list doesn't count. */
export function changeOf(before: unknown, now: unknown): Change | null {
  if (before === now) return null;
  const partsBefore = partsOf(before);
  const partsNow = partsOf(now);
  if (!partsBefore || !partsNow || Array.isArray(before) !== Array.isArray(now)) {
    return isSame(before, now) ? null : { now, over: before };
  }
  const parts: Record<string, Change> = {};
  for (const [name, value] of Object.entries(partsNow)) {
    // It only tells when.
    if (name === "updatedAt") continue;
    const change = changeOf(partsBefore[name], value);
    if (change) parts[name] = change;
  }
  for (const [name, value] of Object.entries(partsBefore)) {
    if (partsNow[name] === undefined && value !== undefined) parts[name] = { over: value };
  }
  return Object.keys(parts).length > 0 ? { parts } : null;
}

/**
 * Makes the change again in the value as it is stored now. Where that has become another one since, the
 * stored one stays, and a text that was typed there is answered in `beside`. While the value is being
 * edited, `edited` is how it stands there: then it stays, and the stored text is answered.
 */
export function changeAgain(
  stored: unknown,
  change: Change,
  edited?: unknown,
): { value: unknown; beside: string[] } {
  if (!("parts" in change)) {
    const { now, over } = change;
    if (isSame(stored, over) || isSame(stored, now)) return { value: now, beside: [] };
    const made = over === undefined && partsOf(stored) && partsOf(now);
    // Both have begun it: each part counts on its own.
    if (made) return changeAgain(stored, { parts: eachNew(made) }, edited);
    const staying = edited === undefined ? stored : now;
    if (typeof now !== "string" || typeof stored !== "string") {
      return { value: staying, beside: [] };
    }
    const newest = newerText(stored, now);
    const other = staying === now ? stored : now;
    return { value: newest ?? staying, beside: newest === null ? [other] : [] };
  }
  const parts = partsOf(stored);
  const editedParts = partsOf(edited);
  if (!parts) return { value: edited ?? stored, beside: [] };
  const changed = { ...parts };
  const beside: string[] = [];
  for (const [name, part] of Object.entries(change.parts)) {
    const next = changeAgain(parts[name], part, editedParts?.[name]);
    if (next.value === undefined) delete changed[name];
    else changed[name] = next.value;
    beside.push(...next.beside);
  }
  return { value: Array.isArray(stored) ? Object.values(changed) : changed, beside };
}

function eachNew(parts: Parts): Record<string, Change> {
  return Object.fromEntries(Object.entries(parts).map(([name, now]) => [name, { now }]));
}

/** Of two texts the one that holds the other whole: it was written on from there. Null for neither. */
export function newerText(stored: string, typed: string): string | null {
  if (isWithin(stored, typed)) return typed;
  return isWithin(typed, stored) ? stored : null;
}
