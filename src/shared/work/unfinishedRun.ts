import { fingerprint } from "../fingerprint.ts";
import type { PipelineRequest } from "../types/pipeline.ts";
import type { Chapter, RestOfList } from "../types/project.ts";
import { isSameList, type Lists } from "./keptLists.ts";
import { scriptOf } from "./madeFrom.ts";

/** The runs that make one of the lists, with the place of what they left out. */
const REST_OF = { "episode-scenes": "restOfScenes", "scene-shots": "restOfShots" } as const;
export type ListRun = keyof typeof REST_OF;

export function isListRun(kind: string): kind is ListRun {
  return kind in REST_OF;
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
  return { ...reached, script: fingerprint(scriptOf(chapter)), instruction };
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
      rest.script === fingerprint(scriptOf(chapter));
    if (!isOpen) continue;
    const request = { kind, targetId: chapter.id, instruction: rest.instruction, resume: true };
    return { lists, rest, request };
  }
  return null;
}
