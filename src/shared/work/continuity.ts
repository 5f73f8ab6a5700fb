import type { ContinuityEntry, Project } from "../types/project.ts";
import { chaptersInReadingOrder } from "./chapterNumbers.ts";

type Book = Pick<Project, "volumes" | "continuity">;

/** An entry of the ledger, and where it stands in the book. */
export interface PlacedEntry {
  entry: ContinuityEntry;
  /** Of its chapter, in reading order; -1 for before the first. */
  place: number;
}

/** In the order of the book. */
export interface Ledger {
  open: ContinuityEntry[];
  /** What was taken up, as the chapter says that did it. */
  closed: ContinuityEntry[];
}

export function ledgerOf(project: Book): Ledger {
  const { open, closed } = readLedger(project);
  const inOrder = (placed: PlacedEntry[]) => placed.map(({ entry }) => entry).toReversed();
  return { open: inOrder(open), closed: inOrder(closed) };
}

export function openEntries(project: Book): ContinuityEntry[] {
  return ledgerOf(project).open;
}

/** The open entries, those of the latest chapter first. */
export function openByChapter(project: Book): PlacedEntry[] {
  return readLedger(project).open;
}

/** The latest chapter first. Of what several chapters say in the same words, the last one counts. */
function readLedger(project: Book): Record<keyof Ledger, PlacedEntry[]> {
  const standing = standingEntries(project);
  const planted = standing.flatMap(({ entry }) => (isForeshadow(entry) ? wordsOf(entry) : []));
  const open: PlacedEntry[] = [];
  const closed: PlacedEntry[] = [];
  /** Where each thing is told last; null when it was taken up there. */
  const last = new Map<string, number | null>();
  for (const placed of standing) {
    const { entry, place } = placed;
    const takenUp = takenUpBy(entry, planted);
    const isClosed = takenUp !== undefined || entry.status === "resolved";
    const thing = `${entry.type} ${takenUp ?? wordsOf(entry)}`;
    const told = last.get(thing);
    if (told === undefined) last.set(thing, isClosed ? null : place);
    if (isClosed) closed.push(placed);
    else if (told === undefined || told === place) open.push(placed);
  }
  return { open, closed };
}

const isForeshadow = ({ type }: ContinuityEntry) => type === "foreshadow";

const wordsOf = ({ id, description }: ContinuityEntry) =>
  description.replace(/[^\p{L}\p{N}]/gu, "") || id;

const TAKEN_UP = "已回收";

/** "已回收：第二声心跳": the words of the entry that this one closes. More may follow them. */
function takenUpBy(entry: ContinuityEntry, planted: readonly string[]): string | undefined {
  const words = wordsOf(entry);
  if (!isForeshadow(entry) || !words.includes(TAKEN_UP)) return undefined;
  const named = words.replace(TAKEN_UP, "");
  const [longest] = planted
    .filter((each) => named.startsWith(each))
    .toSorted((a, b) => b.length - a.length);
  return longest;
}

/**
 * The latest chapter first. What tells of a chapter that was taken out, or of another text than it has now,
 * waits for that. An entry whose chapter can't be told, by its id or by a title that no other chapter has,
 * belongs to that of the entries before it.
 */
function standingEntries({ volumes, continuity }: Book): PlacedEntry[] {
  const chapters = chaptersInReadingOrder({ volumes });
  const ids = chapters.map(({ id }) => id);
  const titles = chapters.map(({ title }) => title);
  let latest = -1;
  return continuity
    .flatMap((entry) => {
      const { chapterId, chapterRef, textId = "" } = entry;
      const named = titles.indexOf(chapterRef);
      const isClear = named === titles.lastIndexOf(chapterRef);
      const known = chapterId ? ids.indexOf(chapterId) : isClear ? named : -1;
      if (chapterId && known < 0) return [];
      const chapter = chapters[known];
      if (chapter && chapter.textId !== textId) return [];
      const place = known < 0 ? latest : known;
      latest = Math.max(latest, place);
      return { entry, place };
    })
    .toReversed()
    .toSorted((a, b) => b.place - a.place);
}
