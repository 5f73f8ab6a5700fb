import { drop, type KeptRule, leave, offer, takeBack } from "../../../../../shared/keptRule.ts";
import type { Shot } from "../../../../../shared/types/project.ts";
import { withoutParameters } from "../../../../../shared/videoParameters.ts";
import { byWork } from "../../../stores/projects/byWork.ts";
import type { ChapterPlace } from "../../../stores/projects/editChapter.ts";
import { saveTyped } from "../../../stores/typed/saveTyped.ts";
import { isSameText } from "../replacedTexts.ts";
import { layOverShots } from "./useShotEdits.ts";

export type ShotPrompt = Pick<Shot, "visualPrompt"> & Partial<Pick<Shot, "durationSec">>;

interface ReplacedPrompts {
  /** As they are offered. Earlier versions kept texts alone. */
  prompts: readonly (ShotPrompt | string)[];
}

const NONE: ReplacedPrompts = { prompts: [] };

/** Another prompt that only has other parameters needs no way back. */
const isSame = (a: ShotPrompt, b: ShotPrompt) =>
  isSameText(withoutParameters(a.visualPrompt), withoutParameters(b.visualPrompt));

const PROMPTS: KeptRule<ShotPrompt> = { isOwn: () => true, isSame };

/** By the work's and the shot's id: the shot's own prompts that others were written over. */
const useReplaced = byWork<ReplacedPrompts>();
const { getState: replaced, setState } = useReplaced;

const saver = saveTyped(
  "replacedPrompts",
  useReplaced,
  (all) => Object.fromEntries(Object.entries(all).filter(([, { prompts }]) => prompts.length > 0)),
  NONE,
);

const keyOf = ({ projectId }: ChapterPlace, shotId: string) => `${projectId}/${shotId}`;

const promptsIn = ({ prompts } = NONE): ShotPrompt[] =>
  prompts.map((each) => (typeof each === "string" ? { visualPrompt: each } : each));

/** What can take the place of the shot's prompt again. */
export function useReplacedPrompt(place: ChapterPlace, shot?: Shot): ShotPrompt | undefined {
  const prompts = promptsIn(useReplaced((all) => all[keyOf(place, shot?.id ?? "")]));
  return offer(PROMPTS, prompts, (each) => !shot || isSame(each, shot))[0];
}

export function dropPrompt(place: ChapterPlace, shotId: string, prompt: ShotPrompt): void {
  const key = keyOf(place, shotId);
  setState({ [key]: { prompts: drop(PROMPTS, promptsIn(replaced()[key]), prompt) } });
}

/** What the shot gives up for `next`: its prompt, and the duration where that changes too. */
function leaving({ visualPrompt, durationSec }: Shot, next: ShotPrompt): ShotPrompt[] {
  if (!visualPrompt.trim() || isSame({ visualPrompt }, next)) return [];
  const isLonger = (next.durationSec ?? durationSec) !== durationSec;
  return [{ visualPrompt, ...(isLonger && { durationSec }) }];
}

/**
 * Writes a made prompt into a shot, whose own one is offered from then on; or one that `comesBack`. A failure
 * reaches the caller.
 */
export async function putIntoShot(
  place: ChapterPlace,
  shotId: string,
  next: ShotPrompt,
  comesBack = false,
): Promise<void> {
  const { visualPrompt, durationSec } = next;
  const edit = {
    visualPrompt,
    ...(durationSec !== undefined && { durationSec: String(durationSec) }),
  };
  const key = keyOf(place, shotId);
  const prompts = () => promptsIn(replaced()[key]);
  let own: ShotPrompt[] = [];
  const { isWhole } = await layOverShots(place, { [shotId]: edit }, {}, (shots) => {
    own = shots.filter(({ id }) => id === shotId).flatMap((shot) => leaving(shot, next));
    // The program may end as soon as the new one is stored.
    setState({ [key]: { prompts: [...own, ...prompts()] } });
    void saver.write();
  });
  if (!isWhole) throw new Error("这个镜头已经不在了，没有写入");
  const left = comesBack ? takeBack(PROMPTS, prompts(), next, own) : leave(PROMPTS, prompts(), own);
  setState({ [key]: { prompts: left } });
}
