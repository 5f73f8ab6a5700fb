import { frozen } from "../../shared/frozen.ts";
import { toJson, writeFailure, writeFileAtomic } from "./files.ts";
import { onLookAgain } from "./lookAgain.ts";
import { onQuit } from "./quit.ts";
import { runState } from "./runState.ts";
import {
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

/**
 * What becomes of a change that the disk refuses.
 * - `fail`: it is taken back and fails with its sentence: what a creator saves by a button or a switch.
 * - `tell`: it counts in any case, with one notice, and is written as soon as that works: what was paid
 *   for, or happened elsewhere.
 * - `ignore`: it counts; what a cache holds can be fetched again.
 */
export type IfNotStored = "fail" | "tell" | "ignore";

export interface Store<T> {
  /** Never changed in place. */
  get(): T;
  /** Answers the changed record. `change` may run again when another program has written the file. */
  change(ifNotStored: IfNotStored, change: (record: T) => T): T;
  /** Counts at once and is written with others, soon; for a change that is told when it isn't stored. */
  changeSoon(change: (record: T) => T): T;
  /** Counts at once and is written with the next other change only. */
  changeInMemory(change: (record: T) => T): void;
  /** Writes what isn't written yet. */
  writeNow(): void;
  /** Whether the file can't be read now: the record may be only a stand-in until it can. */
  isHeld(): boolean;
}

interface Memory<T> extends StoreMemory<T> {
  /** What the disk hasn't yet; "ignore" while none of it is worth telling. */
  unwritten: Exclude<IfNotStored, "fail"> | null;
  timer?: NodeJS.Timeout;
}

/** A store of one file, read at its first use and whenever another program has written it. */
export function createStore<T, F>(options: StoreOptions<T, F>): Store<T> {
  const { name, close, delayMs = 0 } = options;
  const state = runState(() => {
    onQuit(writeAll);
    onLookAgain(() => void load());
    return { memory: null as Memory<T> | null };
  });

  function load(): Memory<T> {
    const current = state();
    if (!current.memory) {
      const opened = openMemory(options, readNow(storePath(options)));
      current.memory = { ...opened, unwritten: null };
      if (current.memory.held) writeIn(current.memory, HELD_RETRY_MS);
      return current.memory;
    }
    const { memory } = current;
    if (!isToBeRead(options, memory)) return memory;
    const wasHeld = memory.held !== null;
    readAgain(options, memory, readNow(memory.path, 0));
    if (memory.held && !wasHeld) writeIn(memory, HELD_RETRY_MS);
    if (!memory.held && isDue(memory)) writeIn(memory, delayMs);
    return memory;
  }

  /** False when another program has just put a file there: that one has to be read first. */
  function write(memory: Memory<T>, record: T): boolean {
    clearTimeout(memory.timer);
    let version: string | null;
    try {
      // The creator may have deleted the folder meanwhile.
      const path = storePath(options);
      const text = toJson(close(record));
      version = writeFileAtomic(path, text, () => makeWay(options, memory));
    } catch (error) {
      console.error(`[store] ${name} 写入失败:`, error);
      if (isDue(memory)) writeIn(memory, RETRY_MS);
      throw writeFailure(error);
    }
    if (version === null) return false;
    const written = { stored: record, record, changes: [], version, lacks: "nothing" } as const;
    Object.assign(memory, written, { unwritten: null });
    settleUnwritten(options);
    return true;
  }

  function writeOrTell(memory: Memory<T>): void {
    try {
      while (!memory.held && !write(memory, memory.record)) load();
    } catch (error) {
      if (memory.unwritten !== "ignore") tellUnwritten(options, error as Error);
    }
  }

  function writeIn(memory: Memory<T>, ms: number): void {
    clearTimeout(memory.timer);
    memory.timer = setTimeout(writeNow, ms).unref();
  }

  function writeNow(): void {
    if (!state().memory) return;
    const memory = load();
    if (memory.held) {
      if (memory.held.by === "program" && isDue(memory)) tellHeld(options, memory.changes);
      writeIn(memory, HELD_RETRY_MS);
    } else if (isDue(memory)) writeOrTell(memory);
  }

  function writeAll(): void {
    if (!state().memory) return;
    const memory = load();
    if (memory.held?.by === "sync") stopWaiting(options, memory);
    if (isDue(memory) || memory.lacks !== "nothing") writeOrTell(memory);
  }

  function take(ifNotStored: Exclude<IfNotStored, "fail">, make: (record: T) => T): Memory<T> {
    const memory = load();
    memory.record = frozen(make(memory.record));
    memory.changes = [...memory.changes, { make }];
    if (memory.unwritten !== "tell") memory.unwritten = ifNotStored;
    return memory;
  }

  return {
    get: () => load().record,
    change(ifNotStored, make) {
      if (ifNotStored !== "fail") {
        const memory = take(ifNotStored, make);
        writeOrTell(memory);
        return memory.record;
      }
      for (;;) {
        const memory = load();
        if (memory.held) throw refusal(options, memory.held.by);
        const changed = frozen(make(memory.record));
        if (write(memory, changed)) return changed;
      }
    },
    changeSoon(make) {
      const memory = take("tell", make);
      writeIn(memory, delayMs);
      return memory.record;
    },
    changeInMemory(make) {
      const memory = load();
      memory.record = frozen(make(memory.record));
    },
    writeNow,
    isHeld: () => load().held !== null,
  };
}
