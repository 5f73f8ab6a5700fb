import type { Shot } from "../../../../../shared/types/project.ts";
import type { ChapterPlace } from "../../../stores/projects/editChapter.ts";
import { keptByWork } from "../../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../../stores/typed/keepTyped.ts";
import { isSameText, withReplaced } from "../replacedTexts.ts";
import { withoutParameters } from "../video/videoPrompt.ts";
import { layOverShots } from "./useShotEdits.ts";

export type ShotPrompt = Pick<Shot, "visualPrompt"> & Partial<Pick<Shot, "durationSec">>;

interface ReplacedPrompts {
  /** As they are offered. */
  prompts: readonly string[];
}

const NONE: ReplacedPrompts = { prompts: [] };

/** By the work's and the shot's id: the shot's own prompts that others were written over. */
const useReplaced = keptByWork<ReplacedPrompts>();
const { getState: replaced, setState } = useReplaced;

const kept = keepTyped(
  "replacedPrompts",
  useReplaced,
  (all) => Object.fromEntries(Object.entries(all).filter(([, { prompts }]) => prompts.length > 0)),
  NONE,
);

const keyOf = ({ projectId }: ChapterPlace, shotId: string) => `${projectId}/${shotId}`;

/** The prompt that can take the shot's place for one again; null for none. */
export function useReplacedPrompt(place: ChapterPlace, shot: Shot | undefined): string | null {
  const { prompts } = useReplaced((all) => all[keyOf(place, shot?.id ?? "")]) ?? NONE;
  return prompts.find((each) => !isSameText(each, shot?.visualPrompt ?? "")) ?? null;
}

export function dropPrompt(place: ChapterPlace, shotId: string, prompt: string): void {
  const key = keyOf(place, shotId);
  const { prompts } = replaced()[key] ?? NONE;
  setState({ [key]: { prompts: prompts.filter((each) => each !== prompt) } });
}

/**
 * Writes a made prompt into a shot, whose own one is offered from then on. Another one that only has other
 * parameters needs no way back. A failure reaches the caller.
 */
export async function putIntoShot(
  place: ChapterPlace,
  shotId: string,
  { visualPrompt, durationSec }: ShotPrompt,
  comesBack = false,
): Promise<void> {
  const edit = {
    visualPrompt,
    ...(durationSec !== undefined && { durationSec: String(durationSec) }),
  };
  const key = keyOf(place, shotId);
  const { prompts } = replaced()[key] ?? NONE;
  let own = "";
  const { isWhole } = await layOverShots(place, { [shotId]: edit }, {}, (shots) => {
    own = shots.find(({ id }) => id === shotId)?.visualPrompt ?? "";
    // The program may end as soon as the new one is stored.
    setState({ [key]: { prompts: [own, ...prompts].filter(Boolean) } });
    void kept.write();
  });
  if (!isWhole) throw new Error("这个镜头已经不在了，没有写入");
  const isSame = isSameText(withoutParameters(own), withoutParameters(visualPrompt));
  setState({
    [key]: { prompts: isSame ? prompts : withReplaced(prompts, own, visualPrompt, comesBack) },
  });
}
