import type { Shot } from "../../../../../shared/types/project.ts";
import { newerText } from "../../../stores/typed/recordChange.ts";

export type ShotField = "dialogue" | "visualPrompt" | "durationSec";

/** What was typed into a shot's cells, the seconds too as they were typed. */
export type ShotEdit = Readonly<Partial<Record<ShotField, string>>>;

/** By the shot's id. */
export type ShotEdits = Readonly<Record<string, ShotEdit>>;

/** By the shot's id and the field: what its writer knows to be stored there. */
export type SeenTexts = Readonly<Record<string, readonly string[]>>;

export const cellOf = (shotId: string, field: ShotField) => `${shotId}/${field}`;

const LONGEST_SECONDS = 30;

/** Whole seconds that a shot may last; nothing and no number leave it as long as it was. */
function clampShotDuration(typed: string, stored: number): number {
  const seconds = Number(typed);
  return seconds ? Math.min(LONGEST_SECONDS, Math.max(1, Math.round(seconds))) : stored;
}

function withEdit(shot: Shot, { durationSec, ...texts }: ShotEdit): Shot {
  const seconds =
    durationSec === undefined ? shot.durationSec : clampShotDuration(durationSec, shot.durationSec);
  const edited = { ...shot, ...texts, durationSec: seconds };
  const isSame =
    edited.dialogue === shot.dialogue &&
    edited.visualPrompt === shot.visualPrompt &&
    seconds === shot.durationSec;
  return isSame ? shot : edited;
}

/** The shots with what was typed laid over them; one that nothing changes is the same record. */
export function withEdits(shots: readonly Shot[], edits: ShotEdits): Shot[] {
  return shots.map((shot) => {
    const edit = edits[shot.id];
    return edit ? withEdit(shot, edit) : shot;
  });
}

export const cellsOf = (edits: ShotEdits) =>
  Object.entries(edits).flatMap(([shotId, edit]) =>
    Object.entries(edit).map(([field, text]) => ({ shotId, field: field as ShotField, text })),
  );

export const withCell = (edits: ShotEdits, shotId: string, field: ShotField, text: string) => ({
  ...edits,
  [shotId]: { ...edits[shotId], [field]: text },
});

export function withoutCell(edits: ShotEdits, shotId: string, field: ShotField): ShotEdits {
  const { [shotId]: edit, ...others } = edits;
  const { [field]: _, ...rest } = edit ?? {};
  return Object.keys(rest).length > 0 ? { ...others, [shotId]: rest } : others;
}

/**
 * What may be laid over the shots. Where another text was stored that the writer hasn't seen, the typed
 * one is `beside` it, unless one of them holds the other whole.
 */
export function sortEdits(
  shots: readonly Shot[],
  edits: ShotEdits,
  seen: SeenTexts,
): { fitting: ShotEdits; beside: ShotEdits } {
  let fitting = edits;
  let beside: ShotEdits = {};
  for (const { shotId, field, text } of cellsOf(edits)) {
    const shot = shots.find(({ id }) => id === shotId);
    const known = seen[cellOf(shotId, field)];
    if (!shot || !known) continue;
    const stored = String(shot[field]);
    const asStored = String(withEdit(shot, { [field]: text })[field]);
    const newest = field === "durationSec" ? null : newerText(stored, text);
    if (known.includes(stored) || stored === asStored || newest === text) continue;
    fitting = withoutCell(fitting, shotId, field);
    if (newest === null) beside = withCell(beside, shotId, field, text);
  }
  return { fitting, beside };
}

/** What is still to be stored after `stored` was: words typed meanwhile stay. */
export function editsBeyond(edits: ShotEdits, stored: ShotEdits): ShotEdits {
  const left = Object.entries(edits).map(([shotId, edit]) => {
    const fields = Object.entries(edit).filter(
      ([field, typed]) => stored[shotId]?.[field as ShotField] !== typed,
    );
    return [shotId, Object.fromEntries(fields)] as const;
  });
  return Object.fromEntries(left.filter(([, edit]) => Object.keys(edit).length > 0));
}
