import { clip } from "../../shared/text.ts";
import type {
  Chapter,
  CharacterCard,
  ContinuityEntry,
  Project,
  Volume,
} from "../../shared/types/project.ts";
import { nameInTexts } from "../../shared/work/addedEntry.ts";
import { cardNamed, castOf } from "../../shared/work/cast.ts";
import { foundBy, openByChapter } from "../../shared/work/continuity.ts";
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
  const open = openFacts(project);
  const entries = open.map(({ entry }) => entryLine(entry)).toReversed();
  const states = firstStates(project.characters, open);
  if (lengthOf([...entries, ...states]) <= room) return { open: open.length, entries, states };

  const cast = pickRelevantCharacters(project, chapter, volume);
  const told = inShares(firstStates(cast, open), room / 2);
  const left = room - lengthOf(told);
  if (lengthOf(entries) <= left) return { open: open.length, entries, states: told };
  const { present, others } = byRelevance(project, chapter, cast, open);
  const best = [...inShares(present.map(entryLine), left), ...others.map(entryLine)];
  return { open: open.length, entries: thoseThatFit(best, left), states: told };
}

/** How everybody is by now, for a plan: those who have a card first, in the order of the cards. */
export function newestStates(project: Project, room: number): string[] {
  const news = openFacts(project).filter(({ newsOf }) => newsOf.length > 0);
  const lineOf = ({ entry }: Fact) => `· ${entry.description}`;
  const cast = project.characters.flatMap((card) => [
    ...news.filter(({ newsOf }) => newsOf.includes(card.id)).map(lineOf),
    ...firstStates([card], news),
  ]);
  const lines = inShares([...new Set(cast)], room);
  const others = news.map(lineOf).filter((line) => !cast.includes(line));
  return thoseThatFit([...lines, ...others], room);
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

/** A card holds how somebody was at the beginning: that counts until a chapter tells of another state. */
function firstStates(cards: readonly CharacterCard[], open: readonly Fact[]): string[] {
  const changed = new Set(open.flatMap(({ named }) => named));
  return cards
    .filter(({ id, statusNotes }) => statusNotes && statusNotes !== FIRST_STATE && !changed.has(id))
    .map(({ name, statusNotes }) => `· ${name}：${statusNotes}`);
}

/** A shorter line tells nothing. */
const SHORTEST = 30;

/** A long line leaves room for the others. */
function inShares(lines: readonly string[], room: number): string[] {
  if (lengthOf(lines) <= room) return [...lines];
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

interface Fact {
  entry: ContinuityEntry;
  /** Whose state it tells by name. */
  named: readonly string[];
  /** Of whom it may be the newest state. */
  newsOf: readonly string[];
}

/** The open entries, the newest first. */
function openFacts(project: Project): Fact[] {
  /** Which chapter tells last of somebody by name, and which one seems to. */
  const toldIn = new Map<string, number>();
  const hintedIn = new Map<string, number>();
  return openByChapter(project).map(({ entry, place }) => {
    const { named, likely } = whoseState(entry, project.characters);
    const isLast = (last: number | undefined) => last === undefined || last === place;
    const told = named.filter((person) => isLast(toldIn.get(person)));
    // What becomes of 苏尘的父亲 doesn't make old what was told of 苏尘.
    const hinted = likely.filter(
      (person) => isLast(toldIn.get(person)) && isLast(hintedIn.get(person)),
    );
    for (const person of told) toldIn.set(person, place);
    for (const person of hinted) hintedIn.set(person, place);
    return { entry, named, newsOf: [...told, ...hinted] };
  });
}

/**
 * `present`: how those are now whose cards are told with the chapter, or whom it mentions. The others: what
 * else concerns its people and places, then the rest, each time the newest first; outdated states stand at
 * the end.
 */
function byRelevance(
  { characters, worldbook }: Project,
  chapter: Chapter,
  told: readonly CharacterCard[],
  open: readonly Fact[],
) {
  const text = `${chapterWords(chapter)}\n${chapter.content}`;
  const isHere = (name: string) => name !== "" && text.includes(name);
  const namesOf = ({ name, aliases }: CharacterCard) => [name, ...aliases].filter(Boolean);
  const mentioned = characters.filter((card) => namesOf(card).some(isHere));
  const cast = new Set([...told, ...mentioned].map(({ id }) => id));
  const concerned = [
    // The hero is in nearly all that happens.
    ...mentioned.filter(({ role }) => role !== "protagonist").flatMap(namesOf),
    ...worldbook.map(({ key }) => nameInTexts(key)).filter(isHere),
    ...chapter.scenes.map(({ location }) => location).filter(Boolean),
  ];

  const rankOf = ({ entry, newsOf }: Fact) => {
    if (entry.type === "state" && newsOf.length === 0) return 3;
    if (newsOf.some((person) => cast.has(person) || isHere(person))) return 0;
    return concerned.some((name) => entry.description.includes(name)) ? 1 : 2;
  };
  const ranked = open
    .map((fact) => ({ entry: fact.entry, rank: rankOf(fact) }))
    .toSorted((a, b) => a.rank - b.rank);
  const count = ranked.filter(({ rank }) => rank === 0).length;
  const entries = ranked.map(({ entry }) => entry);
  return { present: entries.slice(0, count), others: entries.slice(count) };
}

/**
 * Whom "林晚、苏尘：重逢" speaks of: the ids of their cards, or the name when none has it. `likely`: whom
 * "林晚已死" or "苏尘的父亲：病故" may mean.
 */
function whoseState({ type, description }: ContinuityEntry, characters: readonly CharacterCard[]) {
  if (type !== "state") return { named: [], likely: [] };
  const subject = /^([^：:]+)[：:]/.exec(description)?.[1];
  const name = (subject ?? description).trim();
  const cardOf = (each: string) =>
    cardNamed(characters, each) ?? (subject ? cardEndingWith(characters, each) : undefined);
  const isOne = cardOf(name) !== undefined;
  const names = isOne ? [name] : name.split(/[、，,/／和与及]/).map((each) => each.trim());
  const known = names.filter(Boolean);
  const named = known.flatMap((each) => cardOf(each)?.id ?? []);
  const { characterIds } = castOf(characters, known);
  if (named.length === 0 && (subject || characterIds.length === 0)) named.push(name);
  return { named, likely: characterIds.filter((id) => !named.includes(id)) };
}

/** 长风 is 顾长风, unless somebody else is called so, too. */
function cardEndingWith(characters: readonly CharacterCard[], name: string) {
  const [card, other] = characters.filter((each) => each.name.endsWith(name));
  return name.length > 1 && !other ? card : undefined;
}
