import { randomCharacters } from "./randomCharacters.ts";
import type { Chapter, KeptLists } from "./types/project.ts";

// Whoever makes an episode's scenes or shots anew does it through here: those that stood there are
// kept with the chapter, in the same write, until the creator takes them back or gives them up.

type Lists = Pick<Chapter, "scenes" | "shots">;

const KEPT_AT_MOST = 3;

/** What changes in the chapter when these take the place of its scenes and shots. */
export function withLists(chapter: Chapter, lists: Lists): Partial<Chapter> {
  const kept = [...replacedBy(lists, chapter), ...(chapter.keptLists ?? [])];
  return { ...lists, ...(kept.length > 0 && { keptLists: kept.slice(0, KEPT_AT_MOST) }) };
}

/**
 * Puts kept scenes and shots back together; those that they replace are offered after all others. Null
 * when they aren't kept any more.
 */
export function withListsBack(chapter: Chapter, keptId: string): Chapter | null {
  const { keptLists = [] } = chapter;
  const wanted = keptLists.find(({ id }) => id === keptId);
  if (!wanted) return null;
  const { scenes, shots } = wanted;
  const others = keptLists.filter((each) => each !== wanted);
  return { ...chapter, scenes, shots, keptLists: [...others, ...replacedBy(wanted, chapter)] };
}

export function withoutLists(chapter: Chapter, keptId: string): Chapter {
  return { ...chapter, keptLists: chapter.keptLists?.filter(({ id }) => id !== keptId) };
}

/** Nothing when the new ones hold all that stood there. */
function replacedBy(next: Lists, { scenes, shots }: Chapter): KeptLists[] {
  const isLost =
    (scenes.length > 0 && !isSameList(scenes, next.scenes)) ||
    (shots.length > 0 && !isSameList(shots, next.shots));
  return isLost ? [{ id: randomCharacters(10), scenes, shots }] : [];
}

export function isSameList(a: readonly { id: string }[], b: readonly { id: string }[]): boolean {
  return a.length === b.length && a.every(({ id }, place) => id === b[place]?.id);
}
