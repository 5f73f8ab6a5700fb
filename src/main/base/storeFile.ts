import { statSync } from "node:fs";
import { dirname, join } from "node:path";
import { frozen } from "../../shared/frozen.ts";
import { readAs, type Shape } from "../../shared/shape.ts";
import { getDataDir } from "./dataFolder.ts";
import {
  changedAt,
  copyBeside,
  type DiskRefusal,
  fileVersion,
  type HeldBy,
  heldRefusal,
  type JsonFile,
  readJsonFile,
  setAside,
} from "./files.ts";
import { withOwnEntries } from "./ownEntries.ts";
import { pushToRenderer } from "./push.ts";
import { tellDamaged, tellHeld, tellRead } from "./storeNotices.ts";

export const RETRY_MS = 5000;
export const HELD_RETRY_MS = 1000;
/** A file that still isn't whole by then is broken: no sync program is bringing the rest. */
export const ARRIVING_MS = 60_000;

export interface StoreOptions<T, F> {
  /** The file's name in the data folder. */
  name: string;
  /** What it holds, in the creator's words. A cache has none: nobody is told of its troubles. */
  title?: string;
  shape: Shape<F>;
  /** The record of a file; of none at the first start. */
  open(stored: F | undefined): T;
  /** What the file is to hold. */
  close(record: T): unknown;
  /** How long `changeSoon` waits for further changes. */
  delayMs?: number;
  /** Fields that hold secrets in the clear in files of earlier versions: no copy is to keep them. */
  secretFields?: readonly string[];
}

export interface Change<T> {
  make(record: T): T;
}

/** What a store has in memory of its file. */
export interface StoreMemory<T, C extends Change<T> = Change<T>> {
  /** Another run in the same process has another data folder. */
  path: string;
  /** As the file was read last. */
  read: T;
  /** The same with what was written since. */
  stored: T;
  /** The same with the changes that aren't written yet. */
  record: T;
  changes: C[];
  /** Which file holds `stored`; empty for none. */
  version: string;
  /** The one that it lies in. */
  folder: string;
  /** Why the present file can't be read: another program keeps it, or hasn't brought it whole. */
  held: { by: HeldBy; version: string; since: number } | null;
  /** What the file lacks of `stored`: single entries are written with the next change, or at the end. */
  lacks: "nothing" | "entries" | "all";
  /** What has to be done with the old file before another takes its place. */
  beforeWrite: ((path: string) => void) | null;
}

/**
 * Whether other programs may write the file too, such as one that syncs two computers. Where keys may
 * live in the memory alone, the memory counts; a cache can be fetched again.
 */
function isShared<T, F>({ title, secretFields }: StoreOptions<T, F>): boolean {
  return title !== undefined && secretFields === undefined;
}

interface FileRead {
  path: string;
  /** From before the reading. */
  version: string;
  file: JsonFile;
}

export function storePath<T, F>({ name }: StoreOptions<T, F>): string {
  return join(getDataDir(), name);
}

/** `patienceMs` is for a file that another program holds. */
export function readNow(path: string, patienceMs?: number): FileRead {
  return { path, version: fileVersion(path), file: readJsonFile(path, patienceMs) };
}

/** The file as it was read for the first time; tells what is wrong with it. */
export function openMemory<T, F, C extends Change<T>>(
  options: StoreOptions<T, F>,
  { path, version, file }: FileRead,
): StoreMemory<T, C> {
  const content = contentOf(options, path, file);
  const record = content?.record ?? frozen(options.open(undefined));
  const isHeld = file.state === "held";
  const isDamaged = !content && !isHeld && file.state !== "missing";
  if (isHeld) tellHeld(options);
  if (isDamaged) tellDamaged(options);
  return {
    path,
    read: record,
    stored: record,
    record,
    changes: [],
    version: isHeld ? "" : version,
    folder: folderVersion(path),
    held: isHeld ? { by: "program", version, since: Date.now() } : null,
    lacks: "nothing",
    beforeWrite: isDamaged ? setAside : (content?.beforeWrite ?? null),
  };
}

/** Changes when the folder was deleted and made again. */
function folderVersion(path: string): string {
  const { ino, birthtimeMs } = statSync(dirname(path), { throwIfNoEntry: false }) ?? {};
  return `${ino} ${birthtimeMs}`;
}

/** Whether the file has to be read again: it couldn't be, or another program has put a new one there. */
export function isToBeRead<T, F>(
  options: StoreOptions<T, F>,
  { path, version, held }: StoreMemory<T>,
): boolean {
  if (held?.by === "program") return true;
  if (!isShared(options)) return false;
  const present = fileVersion(path);
  return held
    ? present !== held.version || Date.now() - held.since >= ARRIVING_MS
    : present !== version;
}

/** Whether anything has to be written soon. */
export function isDue<T>({ changes, lacks }: Pick<StoreMemory<T>, "changes" | "lacks">): boolean {
  return changes.length > 0 || lacks === "all";
}

/** Lays what was made and changed here over the file as it is now. */
export function readAgain<T, F>(
  options: StoreOptions<T, F>,
  memory: StoreMemory<T>,
  { version, file }: FileRead,
): void {
  const content = contentOf(options, memory.path, file);
  if (content) {
    const { record: read, beforeWrite } = content;
    const stored = frozen(withOwnEntries(read, memory.read, memory.stored));
    const lacks = stored === read ? "nothing" : "entries";
    Object.assign(memory, { read, version, held: null, lacks, beforeWrite });
    changeAgain(memory, stored, memory.changes);
    tellRead(options);
    pushToRenderer("changedElsewhere", null);
    return;
  }
  const since = memory.held?.version === version ? memory.held.since : Date.now();
  // A file that went with its folder was deleted by the creator.
  const isGone = !version && (!memory.version || memory.folder !== folderVersion(memory.path));
  const isArriving = isShared(options) && !isGone && Date.now() - since < ARRIVING_MS;
  if (file.state === "held") memory.held = { by: "program", version, since };
  else if (isArriving) memory.held = { by: "sync", version, since };
  else stopWaiting(options, memory);
}

/** The memory takes the place of a file that can't be read. */
export function stopWaiting<T, F>(options: StoreOptions<T, F>, memory: StoreMemory<T>): void {
  const version = fileVersion(memory.path);
  if (version && !memory.version) tellDamaged(options);
  const lacks = memory.version ? "all" : "nothing";
  const beforeWrite = version ? setAside : null;
  const folder = folderVersion(memory.path);
  Object.assign(memory, { version, folder, held: null, lacks, beforeWrite });
}

export function changeAgain<T, C extends Change<T>>(
  memory: StoreMemory<T, C>,
  stored: T,
  changes: C[],
): void {
  const record = changes.reduce((changed, { make }) => frozen(make(changed)), stored);
  Object.assign(memory, { stored, changes, record });
}

/** Makes room for a new file at the last moment; false when somebody else has put one there. */
export function makeWay<T, F>(options: StoreOptions<T, F>, memory: StoreMemory<T>): boolean {
  const { path, version, beforeWrite } = memory;
  if (isShared(options) && fileVersion(path) !== version) return false;
  if (!beforeWrite) return true;
  beforeWrite(path);
  memory.beforeWrite = null;
  memory.version = fileVersion(path);
  return true;
}

/** Why a change that the creator asks for can't be made now. */
export function refusal<T, F>({ title = "", name }: StoreOptions<T, F>, by: HeldBy): DiskRefusal {
  return heldRefusal(title, name, by);
}

function contentOf<T, F>(
  { shape, open, secretFields }: StoreOptions<T, F>,
  path: string,
  file: JsonFile,
): Pick<StoreMemory<T>, "record" | "beforeWrite"> | null {
  const read = file.state === "read" ? readAs(shape, file.value, changedAt(path)) : null;
  if (!read) return null;
  const copy = (original: string) => copyBeside(original, secretFields);
  return { record: frozen(open(read.value)), beforeWrite: read.isMended ? copy : null };
}
