import { mkdirSync } from "node:fs";
import { dirname, join } from "node:path";
import { getDataDir } from "./dataFolder.ts";
import { type JsonFile, writeFailure, writePiecesAtomic } from "./files.ts";
import { jsonPieces } from "./jsonPieces.ts";
import { onQuit } from "./quit.ts";
import { readJsonList } from "./readJsonList.ts";
import { runState } from "./runState.ts";
import {
  HELD_RETRY_MS,
  heldSentence,
  openFile,
  RETRY_MS,
  type StoreOptions,
  settleUnwritten,
  tellUnwritten,
} from "./store.ts";

/** A store of one file that may grow without end: nobody waits while it is written. */
export interface LargeStore<T> {
  /** Never changed in place. */
  get(): T;
  /** What the file holds; null as long as it hasn't been read. */
  inFile(): T | null;
  /** Reads the file if `get` would have to, and keeps nobody waiting for it. */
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

interface Change<T> {
  make(record: T): T;
  done?: { resolve(): void; reject(error: unknown): void };
}

interface Memory<T> {
  /** Another run in the same process has another data folder. */
  path: string;
  /** What the file holds. */
  stored: T;
  /** The same with the changes since. */
  record: T;
  isHeld: boolean;
  changes: Change<T>[];
  beforeWrite: ((path: string) => void) | null;
  /** The last write, done when those before it are. */
  writing: Promise<void>;
  timer: NodeJS.Timeout | undefined;
}

export function createLargeStore<T, F>(options: StoreOptions<T, F>): LargeStore<T> {
  const { name, title = "", close, delayMs = 0 } = options;
  const state = runState(() => {
    onQuit(stored);
    return { memory: null as Memory<T> | null, reading: null as Promise<void> | null };
  });

  function load(file?: JsonFile): Memory<T> {
    const known = state().memory;
    if (known && !known.isHeld) return known;
    const { record, isHeld, beforeWrite } = openFile(options, known !== null, file);
    if (known && isHeld) return known;
    const memory: Memory<T> = known ?? {
      path: join(getDataDir(), name),
      stored: record,
      record,
      isHeld,
      changes: [],
      beforeWrite,
      writing: Promise.resolve(),
      timer: undefined,
    };
    if (known) Object.assign(known, { isHeld, beforeWrite, ...changed(record, known.changes) });
    state().memory = memory;
    if (isHeld) writeIn(memory, HELD_RETRY_MS);
    return memory;
  }

  async function readInPieces(): Promise<void> {
    const current = state();
    const value = await readJsonList(join(getDataDir(), name));
    // A change may have needed the record at once, or the next run has begun.
    if (value && !current.memory && current === state()) load({ state: "read", value });
  }

  function write(memory: Memory<T>): Promise<void> {
    clearTimeout(memory.timer);
    memory.writing = memory.writing.then(() => writeChanges(memory));
    return memory.writing;
  }

  async function writeChanges(memory: Memory<T>): Promise<void> {
    if (memory.isHeld && load().isHeld) {
      writeIn(memory, HELD_RETRY_MS);
      return;
    }
    const { path, record, changes } = memory;
    const count = changes.length;
    if (count === 0) return;
    try {
      // The creator may have deleted the folder meanwhile.
      mkdirSync(dirname(path), { recursive: true });
      memory.beforeWrite?.(path);
      memory.beforeWrite = null;
      await writePiecesAtomic(path, jsonPieces(close(record)));
    } catch (error) {
      console.error(`[store] ${name} 写入失败:`, error);
      refuse(memory, count, writeFailure(error));
      return;
    }
    memory.stored = record;
    memory.changes = memory.changes.slice(count);
    settleUnwritten(name);
    for (const { done } of changes.slice(0, count)) done?.resolve();
  }

  function refuse(memory: Memory<T>, count: number, failure: Error): void {
    const { changes, stored } = memory;
    const refused = changes.slice(0, count).filter(({ done }) => done);
    const staying = changes.filter((change) => !refused.includes(change));
    Object.assign(memory, changed(stored, staying));
    for (const { done } of refused) done?.reject(failure);
    if (staying.length === 0) return;
    tellUnwritten(options, failure);
    writeIn(memory, RETRY_MS);
  }

  function changed(
    stored: T,
    changes: Change<T>[],
  ): Pick<Memory<T>, "stored" | "record" | "changes"> {
    return { stored, changes, record: changes.reduce((record, { make }) => make(record), stored) };
  }

  function writeIn(memory: Memory<T>, ms: number): void {
    clearTimeout(memory.timer);
    memory.timer = setTimeout(() => void stored(), ms).unref();
  }

  function take(change: Change<T>): Memory<T> {
    const memory = load();
    memory.record = change.make(memory.record);
    memory.changes = [...memory.changes, change];
    return memory;
  }

  async function stored(): Promise<void> {
    const { memory } = state();
    if (memory) await write(memory);
  }

  return {
    get: () => load().record,
    inFile() {
      const { memory } = state();
      return memory && !memory.isHeld ? memory.stored : null;
    },
    read() {
      const current = state();
      current.reading ??= current.memory ? Promise.resolve() : readInPieces();
      return current.reading;
    },
    change: (make) =>
      new Promise((resolve, reject) => {
        if (load().isHeld) throw new Error(heldSentence(title, name));
        void write(take({ make, done: { resolve, reject } }));
      }),
    changeSoon: (make) => writeIn(take({ make }), delayMs),
    stored,
  };
}
