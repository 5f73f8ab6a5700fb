import { basename, join } from "node:path";
import { readAs, type Shape } from "../../shared/shape.ts";
import { getDataDir } from "./dataFolder.ts";
import {
  changedAt,
  copyBeside,
  type JsonFile,
  readJsonFile,
  setAside,
  toJson,
  writeFailure,
  writeFileAtomic,
} from "./files.ts";
import { notify, settle } from "./notices.ts";
import { onQuit } from "./quit.ts";
import { runState } from "./runState.ts";

export const RETRY_MS = 30_000;
export const HELD_RETRY_MS = 1000;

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
  /** Answers the changed record. `change` may run again when the file can be read only later. */
  change(ifNotStored: IfNotStored, change: (record: T) => T): T;
  /** Counts at once and is written with others, soon; for a change that is told when it isn't stored. */
  changeSoon(change: (record: T) => T): T;
  /** Writes what isn't written yet. */
  writeNow(): void;
  /** Whether another program keeps the file: the record is only a stand-in until it can be read. */
  isHeld(): boolean;
}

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

interface OpenedFile<T> {
  record: T;
  /** The file couldn't be read yet: the changes so far are laid over it once it can. */
  isHeld: boolean;
  /** What has to be done with the old file before another takes its place. */
  beforeWrite: ((path: string) => void) | null;
}

interface Memory<T> extends OpenedFile<T> {
  changes: ((record: T) => T)[];
  /** What the disk hasn't yet; "ignore" while none of it is worth telling. */
  unwritten: Exclude<IfNotStored, "fail"> | null;
  timer: NodeJS.Timeout | undefined;
}

/** A store of one file, read at its first use. */
export function createStore<T, F>(options: StoreOptions<T, F>): Store<T> {
  const { name, title = "", close, delayMs = 0 } = options;
  const path = () => join(getDataDir(), name);
  const state = runState(() => {
    onQuit(writeNow);
    return { memory: null as Memory<T> | null };
  });

  function load(): Memory<T> {
    const known = state().memory;
    if (known && !known.isHeld) return known;
    const opened = openFile(options, known !== null);
    if (known && opened.isHeld) return known;
    const memory: Memory<T> = { ...opened, changes: [], unwritten: null, timer: undefined };
    if (known) {
      clearTimeout(known.timer);
      memory.record = known.changes.reduce((record, change) => change(record), memory.record);
      memory.unwritten = known.unwritten;
    }
    state().memory = memory;
    if (memory.isHeld) writeIn(memory, HELD_RETRY_MS);
    else if (memory.unwritten) writeIn(memory, delayMs);
    return memory;
  }

  function write(memory: Memory<T>, record: T): void {
    clearTimeout(memory.timer);
    try {
      memory.beforeWrite?.(path());
      memory.beforeWrite = null;
      writeFileAtomic(path(), toJson(close(record)));
    } catch (error) {
      console.error(`[store] ${name} 写入失败:`, error);
      if (memory.unwritten) writeIn(memory, RETRY_MS);
      throw writeFailure(error);
    }
    memory.unwritten = null;
    settleUnwritten(name);
  }

  function writeOrTell(memory: Memory<T>): void {
    if (memory.isHeld) {
      writeIn(memory, HELD_RETRY_MS);
      return;
    }
    try {
      write(memory, memory.record);
    } catch (error) {
      if (memory.unwritten === "ignore") return;
      tellUnwritten(options, error as Error);
    }
  }

  function writeIn(memory: Memory<T>, ms: number): void {
    clearTimeout(memory.timer);
    memory.timer = setTimeout(writeNow, ms).unref();
  }

  function writeNow(): void {
    const { memory } = state();
    if (!memory) return;
    const current = load();
    if (current.unwritten || current.isHeld) writeOrTell(current);
  }

  function take(
    memory: Memory<T>,
    ifNotStored: Exclude<IfNotStored, "fail">,
    change: (record: T) => T,
  ): void {
    memory.record = change(memory.record);
    if (memory.unwritten !== "tell") memory.unwritten = ifNotStored;
    if (memory.isHeld) memory.changes.push(change);
  }

  return {
    get: () => load().record,
    change(ifNotStored, change) {
      const memory = load();
      if (ifNotStored === "fail") {
        if (memory.isHeld) throw new Error(heldSentence(title, name));
        const changed = change(memory.record);
        write(memory, changed);
        memory.record = changed;
      } else {
        take(memory, ifNotStored, change);
        writeOrTell(memory);
      }
      return memory.record;
    },
    changeSoon(change) {
      const memory = load();
      take(memory, "tell", change);
      writeIn(memory, delayMs);
      return memory.record;
    },
    writeNow,
    isHeld: () => load().isHeld,
  };
}

/** Reads the file and tells what is wrong with it. `again`: it was held, and nobody waits for it. */
export function openFile<T, F>(
  options: StoreOptions<T, F>,
  again: boolean,
  known?: JsonFile,
): OpenedFile<T> {
  const { name, title = "", shape, open, secretFields } = options;
  const path = join(getDataDir(), name);
  const file = known ?? readJsonFile(path, again ? 0 : undefined);
  const read = file.state === "read" ? readAs(shape, file.value, changedAt(path)) : null;
  const isHeld = file.state === "held";
  const isDamaged = !read && !isHeld && file.state !== "missing";
  if (again && !isHeld) {
    settle(`${name} held`);
    tell(options, "read", `刚才被占用的${title}已经读到了。`);
  }
  if (isHeld) tell(options, "held", `${heldSentence(title, name)}在那之前的改动还没有存到磁盘上。`);
  if (isDamaged) tell(options, "damaged", damagedSentence(title, name));
  const copy = (original: string) => copyBeside(original, secretFields);
  return {
    record: open(read?.value),
    isHeld,
    beforeWrite: isDamaged ? setAside : read?.isMended ? copy : null,
  };
}

/** Once, until the file is written. */
export function tellUnwritten<T, F>(options: StoreOptions<T, F>, { message }: Error): void {
  const sentence = `${options.title}还没有存到磁盘上，程序开着时仍会重试：${message}`;
  tell(options, "unwritten", sentence);
}

export function settleUnwritten(name: string): void {
  settle(`${name} unwritten`);
}

function tell<T, F>({ name, title }: StoreOptions<T, F>, matter: string, sentence: string): void {
  if (title) notify(`${name} ${matter}`, sentence);
}

export function heldSentence(title: string, name: string): string {
  return `${title}暂时读不出来：${basename(name)} 正被另一个程序占用，或没有读取权限。请关闭那个程序，或稍后再试。`;
}

function damagedSentence(title: string, name: string): string {
  return `${title}的文件（${name}）已损坏，这次从头开始；损坏的文件会留在数据文件夹里。`;
}
