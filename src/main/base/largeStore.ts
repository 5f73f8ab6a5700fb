import { mkdirSync } from "node:fs";
import { dirname } from "node:path";
import { frozen } from "../../shared/frozen.ts";
import { fileVersion, writeFailure, writePiecesAtomic } from "./files.ts";
import { jsonPieces } from "./jsonPieces.ts";
import { onLookAgain } from "./lookAgain.ts";
import { onQuit } from "./quit.ts";
import { readJsonList } from "./readJsonList.ts";
import { runState } from "./runState.ts";
import {
  type Change,
  changeAgain,
  HELD_RETRY_MS,
  isDue,
  isToBeRead,
  makeWay,
  openMemory,
  RETRY_MS,
  readAgain,
  readNow,
  refusal,
  type StoreMemory,
  type StoreOptions,
  stopWaiting,
  storePath,
} from "./storeFile.ts";
import { settleUnwritten, tellHeld, tellUnwritten } from "./storeNotices.ts";

/** A store of one file that may grow without end: nobody waits while it is read or written. */
export interface LargeStore<T> {
  /** Never changed in place. Without `read` before it may lack what another program has written. */
  get(): T;
  /** What the file holds, and which one that is; null as long as that isn't known. */
  inFile(): { record: T; version: string } | null;
  /** Reads the file for the first time, or when another program has written it. */
  read(): Promise<void>;
  /**
   * Counts at once, and settles when the disk has it. One that the disk refuses is taken back and fails
   * with its sentence: what a creator does by a button.
   */
  change(change: (record: T) => T): Promise<void>;
  /** Counts in any case and is written with others, soon; one notice tells when it isn't. */
  changeSoon(change: (record: T) => T): void;
  /** Settles when the disk has all changes so far, or has refused them. */
  stored(): Promise<void>;
}

interface AskedChange<T> extends Change<T> {
  done?: { resolve(): void; reject(error: unknown): void };
}

interface Memory<T> extends StoreMemory<T, AskedChange<T>> {
  isWriting: boolean;
  /** The last write, done when those before it are. */
  writes: Promise<void>;
  timer?: NodeJS.Timeout;
}

export function createLargeStore<T, F>(options: StoreOptions<T, F>): LargeStore<T> {
  const { name, close, delayMs = 0 } = options;
  const state = runState(() => {
    onQuit(() => write("all"));
    onLookAgain(read);
    return { memory: null as Memory<T> | null, reading: null as Promise<void> | null };
  });

  function load(read = () => readNow(storePath(options))): Memory<T> {
    const current = state();
    if (current.memory) return current.memory;
    const opened = openMemory<T, F, AskedChange<T>>(options, read());
    current.memory = { ...opened, isWriting: false, writes: Promise.resolve() };
    if (opened.held) writeIn(current.memory, HELD_RETRY_MS);
    return current.memory;
  }

  function read(): Promise<void> {
    const current = state();
    const { memory } = current;
    if (memory && (memory.isWriting || !isToBeRead(options, memory))) return Promise.resolve();
    current.reading ??= readInPieces().finally(() => {
      current.reading = null;
    });
    return current.reading;
  }

  async function readInPieces(): Promise<void> {
    const current = state();
    const path = current.memory?.path ?? storePath(options);
    const version = fileVersion(path);
    const value = await readJsonList(path);
    // The next run has begun.
    if (current !== state()) return;
    const list = value && { path, version, file: { state: "read" as const, value } };
    const { memory } = current;
    if (!memory) {
      // What is wrong with any other file is found out by whoever needs the record.
      if (list) load(() => list);
      return;
    }
    // A change needed the record at once.
    if (!isToBeRead(options, memory)) return;
    readAgain(options, memory, list ?? readNow(path, 0));
    if (memory.held) writeIn(memory, HELD_RETRY_MS);
    else if (isDue(memory)) writeIn(memory, delayMs);
  }

  async function write(what: "changes" | "all"): Promise<void> {
    const { memory } = state();
    if (!memory) return;
    clearTimeout(memory.timer);
    memory.writes = memory.writes.then(() => writeChanges(memory, what));
    await memory.writes;
  }

  async function writeChanges(memory: Memory<T>, what: "changes" | "all"): Promise<void> {
    await read();
    if (memory.held?.by === "sync" && what === "all") stopWaiting(options, memory);
    if (memory.held) {
      const { by } = memory.held;
      refuse(memory, memory.changes.length, refusal(options, by));
      if (by === "program" && isDue(memory)) tellHeld(options, memory.changes);
      writeIn(memory, HELD_RETRY_MS);
      return;
    }
    if (!isDue(memory) && (what === "changes" || memory.lacks === "nothing")) return;
    const { path, record, changes } = memory;
    const count = changes.length;
    memory.isWriting = true;
    let version: string | null;
    try {
      // The creator may have deleted the folder meanwhile.
      mkdirSync(dirname(path), { recursive: true });
      version = await writePiecesAtomic(path, jsonPieces(close(record)), {
        mayReplace: () => makeWay(options, memory),
      });
      memory.isWriting = false;
      // Another program was faster.
      if (version === null) return writeChanges(memory, what);
    } catch (error) {
      memory.isWriting = false;
      console.error(`[store] ${name} 写入失败:`, error);
      const failure = writeFailure(error);
      refuse(memory, count, failure);
      if (!isDue(memory)) return;
      tellUnwritten(options, failure);
      writeIn(memory, RETRY_MS);
      return;
    }
    Object.assign(memory, { stored: record, version, lacks: "nothing" });
    memory.changes = memory.changes.slice(count);
    settleUnwritten(options);
    for (const { done } of changes.slice(0, count)) done?.resolve();
  }

  /** Takes back what the creator did by a button, of the first `count` changes. */
  function refuse(memory: Memory<T>, count: number, failure: Error): void {
    const refused = memory.changes.slice(0, count).filter(({ done }) => done);
    if (refused.length === 0) return;
    const staying = memory.changes.filter((change) => !refused.includes(change));
    changeAgain(memory, memory.stored, staying);
    for (const { done } of refused) done?.reject(failure);
  }

  function writeIn(memory: Memory<T>, ms: number): void {
    clearTimeout(memory.timer);
    memory.timer = setTimeout(() => void stored(), ms).unref();
  }

  function take(change: AskedChange<T>): Memory<T> {
    const memory = load();
    memory.record = frozen(change.make(memory.record));
    memory.changes = [...memory.changes, change];
    return memory;
  }

  const stored = () => write("changes");

  return {
    get: () => load().record,
    inFile() {
      const { memory } = state();
      if (!memory || memory.held || memory.lacks !== "nothing") return null;
      return { record: memory.stored, version: memory.version };
    },
    read,
    change: (make) =>
      new Promise((resolve, reject) => {
        const { held } = load();
        if (held) throw refusal(options, held.by);
        take({ make, done: { resolve, reject } });
        void stored();
      }),
    changeSoon: (make) => writeIn(take({ make }), delayMs),
    stored,
  };
}
