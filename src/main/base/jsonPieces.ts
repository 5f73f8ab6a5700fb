import { isRecord } from "../../shared/isRecord.ts";

/** Long enough that the way to the disk costs little, short enough that no call waits for a piece. */
const PIECE_BYTES = 256 * 1024;
/** A shorter text is made again as fast as it is looked up. */
const WORTH_REUSING = 1000;

/** What was written of a record: works and sessions are replaced, never changed in place. */
const texts = new WeakMap<object, Buffer>();

/** The text of a long record, as `toJson` makes it, in pieces that are made when they are asked for. */
export function* jsonPieces(value: unknown): Generator<Buffer> {
  let parts: Buffer[] = [];
  let bytes = 0;
  for (const part of partsOf(value, "\n", false)) {
    const buffer = typeof part === "string" ? Buffer.from(part) : part;
    parts.push(buffer);
    bytes += buffer.length;
    if (bytes < PIECE_BYTES) continue;
    yield Buffer.concat(parts);
    parts = [];
    bytes = 0;
  }
  yield Buffer.concat(parts);
}

/** `line` is a line break with the value's indent. */
function* partsOf(value: unknown, line: string, isEntry: boolean): Generator<string | Buffer> {
  const isList = Array.isArray(value);
  const isOpened = isEntry ? isVolume(value) : isList || isRecord(value);
  if (!isOpened) {
    yield textOf(value, line);
    return;
  }
  const members = isList
    ? value.map((entry) => ["", entry] as const)
    : Object.entries(value as object)
        .filter(([, field]) => field !== undefined)
        .map(([name, field]) => [`${JSON.stringify(name)}: `, field] as const);
  const [start, end] = isList ? "[]" : "{}";
  let before = `${start}${line}  `;
  for (const [name, member] of members) {
    yield before + name;
    yield* partsOf(member, `${line}  `, isList);
    before = `,${line}  `;
  }
  yield members.length > 0 ? line + end : `${start}${end}`;
}

/** Every other entry of a list is small enough to be written as one. */
function isVolume(value: unknown): boolean {
  return isRecord(value) && Array.isArray(value.chapters);
}

function textOf(value: unknown, line: string): string | Buffer {
  const known = isRecord(value) && texts.get(value);
  if (known) return known;
  const text = (JSON.stringify(value, null, 2) ?? "null").replaceAll("\n", line);
  if (!isRecord(value) || text.length < WORTH_REUSING) return text;
  const buffer = Buffer.from(text);
  texts.set(value, buffer);
  return buffer;
}
