import { fingerprint } from "./fingerprint.ts";
import { randomCharacters } from "./randomCharacters.ts";
import type { PipelineRequest } from "./types/pipeline.ts";
import type { Chapter, KeptLists, RestOfList } from "./types/project.ts";

// Whoever makes an episode's scenes or shots anew does it through here: those that stood there are
// kept with the chapter, in the same write, until the creator takes them back or gives them up.

/** What a run makes of an episode, and how far it came. */
export type Lists = Pick<
  Chapter,
  "scenes" | "shots" | "restOfScenes" | "restOfShots" | "madeFrom" | "madeAs"
>;

/** The runs that make one of the lists, with the place of what they left out. */
const REST_OF = { "episode-scenes": "restOfScenes", "scene-shots": "restOfShots" } as const;
export type ListRun = keyof typeof REST_OF;

export function isListRun(kind: string): kind is ListRun {
  return kind in REST_OF;
}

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

/** The chapter whose list counts as whole as it stands. */
export function withoutRest(chapter: Chapter, kind: ListRun): Chapter {
  return { ...chapter, [REST_OF[kind]]: undefined };
}

/** What a run that ended early leaves, for the next one to go on from. */
export function restFrom(
  chapter: Chapter,
  instruction = "",
  reached: Pick<RestOfList, "next" | "before">,
): RestOfList {
  return { ...reached, script: scriptOf(chapter), instruction };
}

interface UnfinishedRun {
  lists: Lists;
  rest: RestOfList;
  /** Asks for what is missing. */
  request: Pick<PipelineRequest, "targetId" | "instruction" | "resume"> & { kind: ListRun };
}

/**
 * What a run of this kind left unfinished, as long as script and scenes are those that it worked from. Of
 * one with another instruction than the given one nothing can be used.
 */
export function unfinishedRun(
  chapter: Chapter,
  kind: ListRun,
  instruction?: string,
): UnfinishedRun | null {
  const waiting = chapter.keptLists?.filter(({ isWaiting }) => isWaiting) ?? [];
  for (const lists of [...waiting, chapter]) {
    const rest = lists[REST_OF[kind]];
    const isOpen =
      rest &&
      (instruction ?? rest.instruction) === rest.instruction &&
      (kind === "episode-scenes" || isSameList(lists.scenes, chapter.scenes)) &&
      rest.script === scriptOf(chapter);
    if (!isOpen) continue;
    const request = { kind, targetId: chapter.id, instruction: rest.instruction, resume: true };
    return { lists, rest, request };
  }
  return null;
}

/** Every list of the chapter, those that stand there last. */
export function allLists(chapter: Chapter): Lists[] {
  return [...(chapter.keptLists ?? []), chapter];
}

function scriptOf(chapter: Chapter): string {
  return fingerprint(textOf(chapter));
}

/** What lists made from the chapter keep of its words, to be known as old when these change. */
export function wordsOf(chapter: Chapter): Pick<Lists, "madeFrom"> {
  return { madeFrom: fingerprint(textOf(chapter).replace(/[^\p{L}\p{N}]/gu, "")) };
}

/** Whether the episode's scenes and shots were made from other words than it has now. */
export function isOfOldScript(chapter: Chapter): boolean {
  const { scenes, shots, madeFrom } = chapter;
  if (madeFrom === undefined || scenes.length + shots.length === 0) return false;
  return madeFrom !== wordsOf(chapter).madeFrom;
}

function textOf({ content, synopsis, beats }: Chapter): string {
  return content.trim() || [synopsis, ...beats].join("\n");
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
