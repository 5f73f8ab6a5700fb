// A long novel takes a large part of a second on its way to the page, and every save answers with
// the whole project. So a long text travels once, and so does an entry that stays as it is: a chapter,
// a character, a chat session. Afterwards its number stands for it; the page answers with the numbers
// of texts too.

import { frozen } from "../shared/frozen.ts";
import { isRecord } from "../shared/isRecord.ts";
import type { Project } from "../shared/types/project.ts";

/** One end of the bridge. Messages have to be read in the order in which they were written. */
interface BridgeEnd {
  write(message: unknown): string;
  read(json: string): unknown;
}

/**
 * Before a text's number: "\u0001<number>" names a sent text, "\u0001<number>=<text>" sends one, without
 * a number where it is to be forgotten. Alone it begins a list that stands for an entry: its number, and
 * the first time the entry itself.
 */
const MARK = "\u0001";
const LONG = 200;
/** Enough for several long novels; beyond it both sides begin anew, with the next thousand thousands. */
const SENT_AT_MOST = 16_000_000;
const NUMBERS_EACH = 1_000_000;

export function coreEnd(): BridgeEnd {
  let numbers = new Map<string, number>();
  let first = 0;
  let texts: string[] = [];
  /** The page may still name one of those before. */
  let textsBefore: string[] = [];
  let entries = new Map<object, number>();
  let sent = 0;
  /** What the message at hand may name by number. */
  let named: ReadonlySet<unknown> = new Set();
  /** The list that stands for the last entry. */
  let entryList: unknown[] | null = null;

  function mark(this: unknown, _key: string, value: unknown): unknown {
    if (this === entryList) return value;
    if (named.has(value)) {
      const entry = value as object;
      const known = entries.get(entry);
      const number = known ?? entries.size;
      entries.set(entry, number);
      entryList = known === undefined ? [MARK, number, entry] : [MARK, number];
      return entryList;
    }
    if (typeof value !== "string") return value;
    if (value.length < LONG && !value.startsWith(MARK)) return value;
    const known = numbers.get(value);
    if (known !== undefined) return MARK + known;
    const number = first + texts.length;
    numbers.set(value, number);
    texts.push(value);
    return `${MARK}${number}=${value}`;
  }

  function unmark(_key: string, value: unknown): unknown {
    if (typeof value !== "string" || !value.startsWith(MARK)) return value;
    if (value[1] === "=") return value.slice(2);
    const place = Number(value.slice(1)) - first;
    const text = place < 0 ? textsBefore[place + NUMBERS_EACH] : texts[place];
    // Only if far more than that was sent while the message was on its way.
    if (text === undefined) throw new Error("内容没有完整送达，请再试一次");
    return text;
  }

  return {
    write(message) {
      if (sent > SENT_AT_MOST) {
        first += NUMBERS_EACH;
        textsBefore = texts;
        texts = [];
        numbers = new Map();
        entries = new Map();
        sent = 0;
      }
      named = entriesIn(message);
      const before = texts.length + entries.size;
      const json = JSON.stringify(message, mark);
      if (texts.length + entries.size > before) sent += json.length;
      return json;
    },
    read: (json) => JSON.parse(json, unmark),
  };
}

/** Those of a project, or the listed sessions: their stores never change them in place. */
function entriesIn(message: unknown): ReadonlySet<unknown> {
  const value = isRecord(message) && message.value;
  if (Array.isArray(value) && Array.isArray(value[0]?.messages)) return new Set(value);
  if (!isRecord(value) || !Array.isArray(value.volumes) || !isRecord(value.styleBible)) {
    return new Set();
  }
  const { volumes, characters, worldbook, artifacts, docs } = value as unknown as Project;
  const chapters = volumes.flatMap((volume) => volume.chapters);
  return new Set([chapters, characters, worldbook, artifacts, docs ?? []].flat());
}

export function pageEnd(): BridgeEnd {
  const texts = new Map<number, string>();
  const numbers = new Map<string, number>();
  let first = 0;
  const entries: unknown[] = [];
  /** Stands in the place of the lone mark. */
  const entryMark = {};

  function unmark(_key: string, value: unknown): unknown {
    if (Array.isArray(value) && value[0] === entryMark) {
      const [, number, entry] = value as [unknown, number, unknown];
      // Whoever wrote into one would change what later answers seem to hold.
      if (value.length > 2) entries[number] = frozen(entry);
      return entries[number];
    }
    if (typeof value !== "string" || !value.startsWith(MARK)) return value;
    if (value === MARK) return entryMark;
    const end = value.indexOf("=");
    if (end < 0) return texts.get(Number(value.slice(1)));
    const text = value.slice(end + 1);
    remember(Number(value.slice(1, end)), text);
    return text;
  }

  function remember(number: number, text: string): void {
    if (number >= first + NUMBERS_EACH) {
      texts.clear();
      numbers.clear();
      first = number;
    }
    texts.set(number, text);
    numbers.set(text, number);
  }

  function mark(_key: string, value: unknown): unknown {
    if (typeof value !== "string") return value;
    const known = value.length < LONG ? undefined : numbers.get(value);
    if (known !== undefined) return MARK + known;
    return value.startsWith(MARK) ? `${MARK}=${value}` : value;
  }

  return {
    write: (message) => JSON.stringify(message, mark),
    read: (json) => JSON.parse(json, unmark),
  };
}
