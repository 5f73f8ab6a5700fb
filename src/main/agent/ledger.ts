import { clip } from "../../shared/text.ts";
import type {
  Chapter,
  CharacterCard,
  ContinuityEntry,
  Project,
  Volume,
} from "../../shared/types/project.ts";
import { castOf } from "../../shared/work/cast.ts";
import {
  foundBy,
  openByChapter,
  openEntries,
  type PlacedEntry,
} from "../../shared/work/continuity.ts";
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
 * What whoever writes or reads the chapter has to know of the open entries and of how everybody is. While it
 * doesn't fit into `room` characters, what matters most for the chapter.
 */
export function ledgerNotes(
  work: Project,
  chapter: Chapter,
  volume: Volume,
  room: number,
): LedgerNotes {
  const project = foundBy(work, chapter);
  const open = openEntries(project);
  const entries = open.map(entryLine);
  const characters = unchangedCharacters(project);
  const states = statesOf(characters);
  if (lengthOf([...entries, ...states]) <= room) return { open: open.length, entries, states };

  const cast = pickRelevantCharacters(project, chapter, volume);
  const told = inShares(statesOf(cast.filter((card) => characters.includes(card))), room / 2);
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

/** What a chapter may take up of earlier ones, in words that it can be named by; the newest first. */
export function foreshadowsBefore(project: Project, chapter: Chapter, room: number): string[] {
  const open = openFromNewest(foundBy(project, chapter));
  const foreshadows = open.filter(({ type }) => type === "foreshadow");
  return thoseThatFit(
    foreshadows.map(({ description }) => `· ${description}`),
    room,
  );
}

function entryLine({ type, description, chapterRef }: ContinuityEntry): string {
  return `· [${LEDGER_WORD[type] ?? LEDGER_WORD.state}] ${description}（${chapterRef}登记）`;
}

function statesOf(characters: readonly CharacterCard[]): string[] {
  return characters
    .filter(({ statusNotes }) => statusNotes && statusNotes !== FIRST_STATE)
    .map(({ name, statusNotes }) => `· ${name}：${statusNotes}`);
}

/** A card holds how somebody was at the beginning: that counts until a chapter tells of another state. */
function unchangedCharacters(project: Project): CharacterCard[] {
  const { characters } = project;
  const changed = new Set(openEntries(project).flatMap((entry) => whoseState(entry, characters)));
  return characters.filter(({ id }) => !changed.has(id));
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
 * its people and places, then the rest, each time the newest first; outdated states stand at the end.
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

  /** Which chapter tells last of somebody. */
  const toldIn = new Map<string, number>();
  const rankOf = ({ entry, place }: PlacedEntry) => {
    const [person] = whoseState(entry, characters);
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

/** Whom "林晚、苏尘：重逢" or "林晚已死" speaks of: the ids of their cards, or the name when there is none. */
function whoseState(
  { type, description }: ContinuityEntry,
  characters: readonly CharacterCard[],
): string[] {
  if (type !== "state") return [];
  const name = (/^([^：:]+)[：:]/.exec(description)?.[1] ?? description).trim();
  const names = name.split(/[、，,/／和与]/).map((each) => each.trim());
  const named = characters.filter((card) =>
    [card.name, ...card.aliases].some((known) => known && names.includes(known)),
  );
  const ids = [...named.map(({ id }) => id), ...castOf(characters, [name]).characterIds];
  return ids.length > 0 ? ids : [name];
}
