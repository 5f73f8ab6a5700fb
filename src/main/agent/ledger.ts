import { castOf } from "../../shared/cast.ts";
import { openEntries } from "../../shared/continuity.ts";
import type {
  Chapter,
  CharacterCard,
  ContinuityEntry,
  Project,
  Volume,
} from "../../shared/types/project.ts";
import { chaptersInReadingOrder } from "./chapters.ts";
import { clip } from "./prompts/shared.ts";
import { pickRelevantCharacters, relevanceText } from "./relevance.ts";

export const LEDGER_WORD: Record<ContinuityEntry["type"], string> = {
  foreshadow: "伏笔",
  event: "事件",
  state: "状态",
};

/** Characters that a prompt may take for the ledger. */
export const LEDGER_ROOM = 2000;

const FIRST_STATE = "初始状态";

interface LedgerNotes {
  /** How many entries are open in all. */
  open: number;
  entries: string[];
  states: string[];
}

/**
 * What a model has to know of the open entries and of how everybody is. While it doesn't fit into `room`
 * characters, what matters most for the chapter.
 */
export function ledgerNotes(
  project: Project,
  chapter: Chapter,
  volume: Volume,
  room: number,
): LedgerNotes {
  const open = openEntries(project);
  const entries = open.map(entryLine);
  const states = statesOf(project.characters);
  if (lengthOf([...entries, ...states]) <= room) return { open: open.length, entries, states };

  const here = statesOf(pickRelevantCharacters(project, chapter, volume));
  const told = here.map((line) => clip(line, Math.floor(room / 2 / here.length)));
  const left = room - lengthOf(told);
  if (lengthOf(entries) <= left) return { open: open.length, entries, states: told };
  const best = byRelevance(project, chapter, volume).map(entryLine);
  return { open: open.length, entries: thoseThatFit(best, left), states: told };
}

/** The foreshadowing that no chapter has taken up yet, the newest first, as far as the room goes. */
export function openForeshadows(project: Project, room: number): string[] {
  const open = openEntries(project).filter(({ type }) => type === "foreshadow");
  return thoseThatFit(open.toReversed().map(entryLine), room);
}

function entryLine({ type, description, chapterRef }: ContinuityEntry): string {
  return `· [${LEDGER_WORD[type] ?? LEDGER_WORD.state}] ${description}（${chapterRef}登记）`;
}

function statesOf(characters: readonly CharacterCard[]): string[] {
  return characters
    .filter(({ statusNotes }) => statusNotes && statusNotes !== FIRST_STATE)
    .map(({ name, statusNotes }) => `· ${name}：${statusNotes}`);
}

function thoseThatFit(lines: readonly string[], room: number): string[] {
  let left = room;
  return lines.filter((line) => {
    const isFitting = lengthOf([line]) <= left;
    if (isFitting) left -= lengthOf([line]);
    return isFitting;
  });
}

function lengthOf(lines: readonly string[]): number {
  return lines.reduce((sum, line) => sum + line.length + 1, 0);
}

/**
 * The open entries: first how those are now whom the chapter mentions, then what else concerns its people
 * and places, then the rest, each time the newest first. Outdated states and what comes later in the book
 * stand at the end.
 */
function byRelevance(project: Project, chapter: Chapter, volume: Volume): ContinuityEntry[] {
  const { characters, worldbook } = project;
  const text = `${relevanceText(chapter, volume)}\n${chapter.content}`;
  const isHere = (name: string) => name !== "" && text.includes(name);
  const namesOf = ({ name, aliases }: CharacterCard) => [name, ...aliases].filter(Boolean);
  const cast = characters.filter((card) => namesOf(card).some(isHere));
  const places = [
    ...worldbook.map(({ key }) => key).filter(isHere),
    ...chapter.scenes.map(({ location }) => location).filter(Boolean),
  ];
  const concerned = [...cast.flatMap(namesOf), ...places];

  const chapters = chaptersInReadingOrder(project);
  const present = chapters.findIndex(({ id }) => id === chapter.id);
  const placed = placesOf(project.continuity, chapters);
  const placeOf = (entry: ContinuityEntry) => placed.get(entry) ?? -1;
  /** Which chapter tells last of somebody. */
  const toldBy = new Map<string, string>();
  const rankOf = (entry: ContinuityEntry) => {
    if (placeOf(entry) >= present) return 3;
    const person = whoseState(entry, characters);
    const source = entry.chapterId ?? entry.chapterRef;
    if (person && (toldBy.get(person) ?? source) !== source) return 3;
    if (person) toldBy.set(person, source);
    if (person && (cast.some(({ id }) => id === person) || isHere(person))) return 0;
    return concerned.some((name) => entry.description.includes(name)) ? 1 : 2;
  };
  return openEntries(project)
    .toReversed()
    .toSorted((a, b) => placeOf(b) - placeOf(a))
    .map((entry) => ({ entry, rank: rankOf(entry) }))
    .toSorted((a, b) => a.rank - b.rank)
    .map(({ entry }) => entry);
}

/** Whom "林晚：重伤" speaks of: the id of their card, or the name when there is none. */
function whoseState(
  { type, description }: ContinuityEntry,
  characters: readonly CharacterCard[],
): string | undefined {
  const name = type === "state" && /^([^：:]+)[：:]/.exec(description)?.[1]?.trim();
  return name ? (castOf(characters, [name]).characterIds[0] ?? name) : undefined;
}

/**
 * Which chapter of the book each entry belongs to. One whose chapter can't be told, by its id or by a title
 * that no other chapter has, follows the entries before it.
 */
function placesOf(
  entries: readonly ContinuityEntry[],
  chapters: readonly Chapter[],
): Map<ContinuityEntry, number> {
  const ids = chapters.map(({ id }) => id);
  const titles = chapters.map(({ title }) => title);
  let latest = -1;
  return new Map(
    entries.map((entry) => {
      const { chapterId, chapterRef } = entry;
      const named = titles.indexOf(chapterRef);
      const isClear = named === titles.lastIndexOf(chapterRef);
      const known = chapterId ? ids.indexOf(chapterId) : isClear ? named : -1;
      const place = known < 0 ? latest : known;
      latest = Math.max(latest, place);
      return [entry, place];
    }),
  );
}
