// A long novel takes a large part of a second on its way to the page, and every save answers with
// the whole project. So a long text travels once, and so does an entry that stays as it is: a chapter,
// a character, a chat session. Afterwards its number stands for it.

import { isRecord } from "../shared/isRecord.ts";
import type { Project } from "../shared/types/project.ts";

/**
 * Before a text's number: "\u0001<number>" names a sent text, "\u0001<number>=<text>" sends one. Alone
 * it begins a list that stands for an entry: its number, and the first time the entry itself.
 */
const MARK = "\u0001";
const LONG = 200;
/** Enough for several long novels; beyond it both sides begin anew. */
const KEPT_AT_MOST = 16_000_000;

/** The core's side: JSON in which texts and entries that the page has already are only named. */
export function textSender(): (message: unknown) => string {
  let texts = new Map<string, number>();
  let entries = new Map<object, number>();
  let kept = 0;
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
    const known = texts.get(value);
    if (known !== undefined) return MARK + known;
    const number = texts.size;
    texts.set(value, number);
    return `${MARK}${number}=${value}`;
  }

  return (message) => {
    if (kept > KEPT_AT_MOST) {
      texts = new Map();
      entries = new Map();
      kept = 0;
    }
    named = entriesIn(message);
    const before = texts.size + entries.size;
    const json = JSON.stringify(message, mark);
    if (texts.size + entries.size > before) kept += json.length;
    return json;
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

/** The page's side. Messages have to come in the order in which they were made. */
export function textReceiver(): (json: string) => unknown {
  const texts: string[] = [];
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
    if (end < 0) return texts[Number(value.slice(1))];
    const text = value.slice(end + 1);
    texts[Number(value.slice(1, end))] = text;
    return text;
  }

  return (json) => JSON.parse(json, unmark);
}

function frozen<T>(value: T): T {
  if (typeof value === "object" && value !== null)
    Object.values(Object.freeze(value)).forEach(frozen);
  return value;
}
