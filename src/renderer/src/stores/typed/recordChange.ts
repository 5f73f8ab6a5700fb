import { isRecord } from "../../../../shared/isRecord.ts";
import { isWithin } from "../../../../shared/keptTexts.ts";

/** What changed in a value: one that took the place of another, or changes in parts of it. */
export type Change = { now: unknown; over?: unknown } | { parts: Record<string, Change> };

type Parts = Record<string, unknown>;

/** A record by its fields, a list of records by their ids; null for anything else. */
function partsOf(value: unknown): Parts | null {
  if (isRecord(value)) return value;
  if (!Array.isArray(value) || !value.every((entry) => typeof entry?.id === "string")) return null;
  return Object.fromEntries(value.map((entry) => [entry.id, entry]));
}

/** Null when nothing was written or added: what went away, or moved within a list, doesn't count. */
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
  return Object.keys(parts).length > 0 ? { parts } : null;
}

/**
 * Makes the change again in the value as it is stored now. Where that has become another one since, the
 * stored one stays, and a text that was typed there is answered in `beside`.
 */
export function changeAgain(stored: unknown, change: Change): { value: unknown; beside: string[] } {
  if ("now" in change) {
    const { now, over } = change;
    if (isSame(stored, over) || isSame(stored, now)) return { value: now, beside: [] };
    if (typeof now !== "string" || typeof stored !== "string") return { value: stored, beside: [] };
    const newest = newerText(stored, now);
    return { value: newest ?? stored, beside: newest === null ? [now] : [] };
  }
  const parts: Parts = { ...partsOf(stored) };
  const beside: string[] = [];
  for (const [name, part] of Object.entries(change.parts)) {
    const next = changeAgain(parts[name], part);
    if (next.value !== undefined) parts[name] = next.value;
    beside.push(...next.beside);
  }
  if (!partsOf(stored)) return { value: stored, beside };
  return { value: Array.isArray(stored) ? Object.values(parts) : parts, beside };
}

/** Of two texts the one that holds the other whole: it was written on from there. Null for neither. */
export function newerText(stored: string, typed: string): string | null {
  if (isWithin(stored, typed)) return typed;
  return isWithin(typed, stored) ? stored : null;
}

function isSame(a: unknown, b: unknown): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b);
}
