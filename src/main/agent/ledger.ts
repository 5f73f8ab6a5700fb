import { clip } from "../../shared/text.ts";
import type {
  Chapter,
  CharacterCard,
  ContinuityEntry,
  Project,
  Volume,
} from "../../shared/types/project.ts";
import { castOf } from "../../shared/work/cast.ts";
import { openEntries } from "../../shared/work/continuity.ts";
import { chaptersInReadingOrder } from "./chapters.ts";
import { chapterWords, pickRelevantCharacters } from "./relevance.ts";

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

  const told = inShares(statesOf(pickRelevantCharacters(project, chapter, volume)), room / 2);
  const left = room - lengthOf(told);
  if (lengthOf(entries) <= left) return { open: open.length, entries, states: told };
  const { present, others } = byRelevance(project, chapter);
  const best = [...inShares(present.map(entryLine), left), ...others.map(entryLine)];
  return { open: open.length, entries: thoseThatFit(best, left), states: told };
}

/** The foreshadowing that no chapter has taken up yet, the newest first, as far as the room goes. */
export function openForeshadows(project: Project, room: number): string[] {
  const entries = openFromNewest(project).filter(({ type }) => type === "foreshadow");
  return thoseThatFit(entries.map(entryLine), room);
}

/** The open entries, those of the latest chapter first. */
export function openFromNewest(project: Project): ContinuityEntry[] {
  return openByChapter(project).map(({ entry }) => entry);
}

function entryLine({ type, description, chapterRef }: ContinuityEntry): string {
  return `· [${LEDGER_WORD[type] ?? LEDGER_WORD.state}] ${description}（${chapterRef}登记）`;
}

function statesOf(characters: readonly CharacterCard[]): string[] {
  return characters
    .filter(({ statusNotes }) => statusNotes && statusNotes !== FIRST_STATE)
    .map(({ name, statusNotes }) => `· ${name}：${statusNotes}`);
}

/** A shorter line tells nothing. */
const SHORTEST = 40;

/** A long line leaves room for the others. */
function inShares(lines: readonly string[], room: number): string[] {
  const share = Math.floor(room / lines.length) - "…\n".length;
  return lines.map((line) => clip(line, Math.max(SHORTEST, share)));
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
 * The open entries. `present`: how those are now whom the chapter mentions. The others: what else concerns
 * its people and places, then the rest, each time the newest first; outdated states and what comes later in
 * the book stand at the end.
 */
function byRelevance(project: Project, chapter: Chapter) {
  const { characters, worldbook } = project;
  const text = `${chapterWords(chapter)}\n${chapter.content}`;
  const isHere = (name: string) => name !== "" && text.includes(name);
  const namesOf = ({ name, aliases }: CharacterCard) => [name, ...aliases].filter(Boolean);
  const cast = characters.filter((card) => namesOf(card).some(isHere));
  const concerned = [
    ...cast.flatMap(namesOf),
    ...worldbook.map(({ key }) => key).filter(isHere),
    ...chapter.scenes.map(({ location }) => location).filter(Boolean),
  ];

  const here = chaptersInReadingOrder(project).findIndex(({ id }) => id === chapter.id);
  /** Which chapter tells last of somebody. */
  const toldIn = new Map<string, number>();
  const rankOf = ({ entry, place }: PlacedEntry) => {
    if (place >= here) return 3;
    const person = whoseState(entry, characters);
    if (person && (toldIn.get(person) ?? place) !== place) return 3;
    if (person) toldIn.set(person, place);
    if (person && (cast.some(({ id }) => id === person) || isHere(person))) return 0;
    return concerned.some((name) => entry.description.includes(name)) ? 1 : 2;
  };
  const ranked = openByChapter(project)
    .map((placed) => ({ ...placed, rank: rankOf(placed) }))
    .toSorted((a, b) => a.rank - b.rank);
  const count = ranked.filter(({ rank }) => rank === 0).length;
  const entries = ranked.map(({ entry }) => entry);
  return { present: entries.slice(0, count), others: entries.slice(count) };
}

/** Whom "林晚：重伤" speaks of: the id of their card, or the name when there is none. */
function whoseState(
  { type, description }: ContinuityEntry,
  characters: readonly CharacterCard[],
): string | undefined {
  const name = type === "state" && /^([^：:]+)[：:]/.exec(description)?.[1]?.trim();
  return name ? (castOf(characters, [name]).characterIds[0] ?? name) : undefined;
}

interface PlacedEntry {
  entry: ContinuityEntry;
  /** Of its chapter, in reading order; -1 for before the first. */
  place: number;
}

/**
 * The open entries, those of the latest chapter first. One whose chapter can't be told, by its id or by a
 * title that no other chapter has, belongs to that of the entries before it.
 */
function openByChapter(project: Project): PlacedEntry[] {
  const chapters = chaptersInReadingOrder(project);
  const ids = chapters.map(({ id }) => id);
  const titles = chapters.map(({ title }) => title);
  const open = new Set(openEntries(project));
  let latest = -1;
  return project.continuity
    .map((entry) => {
      const { chapterId, chapterRef } = entry;
      const named = titles.indexOf(chapterRef);
      const isClear = named === titles.lastIndexOf(chapterRef);
      const known = chapterId ? ids.indexOf(chapterId) : isClear ? named : -1;
      const place = known < 0 ? latest : known;
      latest = Math.max(latest, place);
      return { entry, place };
    })
    .filter(({ entry }) => open.has(entry))
    .toReversed()
    .toSorted((a, b) => b.place - a.place);
}
