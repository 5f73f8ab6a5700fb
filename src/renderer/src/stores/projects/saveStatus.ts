import type { SaveState } from "./valueSaver.ts";

export interface SaveStatus {
  /** "draft": nothing of it was ever stored. */
  state: "draft" | "dirty" | "saving" | "error" | "saved";
  /** Milliseconds since the epoch; 0 when unknown. */
  savedAt: number;
}

/**
 * What a page tells of its field. `storedAt` is the time of the value that it last read, or null when
 * there was none.
 */
export function saveStatus(save: SaveState | undefined, storedAt: string | null): SaveStatus {
  const savedAt = Math.max(save?.savedAt ?? 0, Date.parse(storedAt ?? "") || 0);
  const isStored = storedAt !== null || savedAt > 0;
  if (save?.changed) return { state: "dirty", savedAt };
  if (save?.saving) return { state: "saving", savedAt };
  if (save?.failure) return { state: "error", savedAt };
  return { state: isStored ? "saved" : "draft", savedAt };
}
