import { fingerprint } from "../fingerprint.ts";
import { randomCharacters } from "../randomCharacters.ts";
import type { Chapter, KeptLists } from "../types/project.ts";

// Whoever makes an episode's scenes or shots anew does it through here: those that stood there are
// kept with the chapter, in the same write, until the creator takes them back or gives them up.

/** What a run makes of an episode, and how far it came. */
export type Lists = Pick<
  Chapter,
  "scenes" | "shots" | "restOfScenes" | "restOfShots" | "madeFrom" | "madeAs"
>;

const KEPT_AT_MOST = 3;

/** What changes in the chapter when these take the place of its scenes and shots. */
export function withLists(chapter: Chapter, lists: Lists): Partial<Chapter> {
  const replaced = replacedBy(lists, chapter);
  const kept = withinLimit([...replaced, ...onceThere(chapter)]);
  // Lists that a run only adds to stay a person's.
  const madeAs = replaced.length === 0 && isWorkedOn(chapter) ? undefined : printOf(lists);
  return { ...listsOf({ ...lists, madeAs }), keptLists: kept.length > 0 ? kept : undefined };
}

/** However many runs follow, what a person worked on stays: the last one that nobody touched goes first. */
function withinLimit(kept: KeptLists[]): KeptLists[] {
  if (kept.length <= KEPT_AT_MOST) return kept;
  const last = kept.findLast((lists) => !isWorkedOn(lists)) ?? kept.at(-1);
  return withinLimit(kept.filter((lists) => lists !== last));
}

const isWorkedOn = (lists: Lists): boolean =>
  lists.scenes.length > 0 && lists.madeAs !== printOf(lists);

const printOf = ({ scenes, shots }: Lists): string => fingerprint(JSON.stringify([scenes, shots]));

/** The same for a run that ended early: it takes nobody's place. One such run waits beside the others. */
export function withUnfinishedLists(chapter: Chapter, lists: Lists): Partial<Chapter> {
  if (replacedBy(lists, chapter).length === 0) return withLists(chapter, lists);
  return { keptLists: [{ ...keep(lists), isWaiting: true }, ...onceThere(chapter)] };
}

/** Whether one that this run doesn't go on with waits already. */
export function hasOtherWaiting({ keptLists = [] }: Chapter, continued?: Lists): boolean {
  return keptLists.some((lists) => lists.isWaiting && lists !== continued);
}

/**
 * Puts kept scenes and shots back together; those that they replace are offered after all others. Null
 * when they aren't kept any more.
 */
export function withListsBack(chapter: Chapter, keptId: string): Chapter | null {
  const { keptLists = [] } = chapter;
  const wanted = keptLists.find(({ id }) => id === keptId);
  if (!wanted) return null;
  const others = keptLists.filter((each) => each !== wanted);
  const replaced = replacedBy(wanted, chapter);
  return { ...chapter, ...listsOf(wanted), keptLists: [...others, ...replaced] };
}

export function withoutLists(chapter: Chapter, keptId: string): Chapter {
  return { ...chapter, keptLists: chapter.keptLists?.filter(({ id }) => id !== keptId) };
}

/** Every list of the chapter, those that stand there last. */
export function allLists(chapter: Chapter): Lists[] {
  return [...(chapter.keptLists ?? []), chapter];
}

function listsOf({ scenes, shots, restOfScenes, restOfShots, madeFrom, madeAs }: Lists): Lists {
  return { scenes, shots, restOfScenes, restOfShots, madeFrom, madeAs };
}

function keep(lists: Lists): KeptLists {
  return { id: randomCharacters(10), ...listsOf(lists) };
}

function onceThere({ keptLists = [] }: Chapter): KeptLists[] {
  return keptLists.filter(({ isWaiting }) => !isWaiting);
}

/** Nothing when the new ones hold all that stood there. */
function replacedBy(next: Lists, chapter: Chapter): KeptLists[] {
  const isWhole = holds(next.scenes, chapter.scenes) && holds(next.shots, chapter.shots);
  return isWhole ? [] : [keep(chapter)];
}

type List = readonly { id: string }[];

function holds(list: List, other: List): boolean {
  const ids = new Set(list.map(({ id }) => id));
  return other.every(({ id }) => ids.has(id));
}

export function isSameList(a: List, b: List): boolean {
  return a.length === b.length && a.every(({ id }, place) => id === b[place]?.id);
}
