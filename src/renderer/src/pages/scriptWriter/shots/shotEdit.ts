import type { Shot } from "../../../../../shared/types/project.ts";

export type ShotField = "dialogue" | "visualPrompt" | "durationSec";

/** What was typed into a shot's cells, the seconds too as they were typed. */
export type ShotEdit = Readonly<Partial<Record<ShotField, string>>>;

/** By the shot's id. */
export type ShotEdits = Readonly<Record<string, ShotEdit>>;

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
