import {
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { open, rename, writeFile } from "node:fs/promises";
import { setTimeout as pause } from "node:timers/promises";

const RENAME_PATIENCE_MS = 1000;
const RENAME_PAUSE_MS = 20;
const HELD_BY_ANOTHER_PROGRAM = new Set(["EPERM", "EBUSY", "EACCES"]);

export function toJson(value: unknown): string {
  return JSON.stringify(value, null, 2);
}

/** The new text stands on the disk whole, or the old one does. */
export function writeFileAtomic(path: string, text: string): void {
  const temporary = `${path}.tmp`;
  try {
    const file = openSync(temporary, "w");
    try {
      writeFileSync(file, text, "utf8");
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renamePatiently(temporary, path);
  } catch (error) {
    removeHalf(temporary);
    throw error;
  }
}

/** On a full disk the half of a text would take the room that the next try, or another file, needs. */
function removeHalf(temporary: string): void {
  try {
    rmSync(temporary, { force: true });
  } catch {
    // The failure that left it there is the one to tell.
  }
}

/** The same for a long text, whose pieces are made while earlier ones are written: nobody waits. */
export async function writePiecesAtomic(path: string, pieces: Iterable<Buffer>): Promise<void> {
  const temporary = `${path}.tmp`;
  try {
    const file = await open(temporary, "w");
    try {
      await writeFile(file, pieces);
      await file.sync();
    } finally {
      await file.close();
    }
    await renameWhenFree(temporary, path);
  } catch (error) {
    removeHalf(temporary);
    const code = errorCode(error);
    throw code ? new Error(writeFailure(code), { cause: error }) : error;
  }
}

function writeFailure(code: string): string {
  if (["ENOSPC", "EDQUOT"].includes(code)) return "磁盘已满，没有存上。请先清出一些空间。";
  if (["EACCES", "EPERM", "EROFS"].includes(code)) {
    return "文件夹不能写入，没有存上。请检查它的权限。";
  }
  return `没有写入磁盘（${code}）。`;
}

/** Renames a file or a folder, also one that another program still holds for a moment. */
export async function renameWhenFree(from: string, to: string): Promise<void> {
  const giveUpAt = Date.now() + RENAME_PATIENCE_MS;
  for (;;) {
    try {
      await rename(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || Date.now() >= giveUpAt) throw error;
      await pause(RENAME_PAUSE_MS);
    }
  }
}

function renamePatiently(from: string, to: string): void {
  const giveUpAt = Date.now() + RENAME_PATIENCE_MS;
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (!isHeld(error) || Date.now() >= giveUpAt) throw error;
      // A scanner or an indexer lets go within moments; the caller needs the result at once.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RENAME_PAUSE_MS);
    }
  }
}

function isHeld(error: unknown): boolean {
  return process.platform === "win32" && HELD_BY_ANOTHER_PROGRAM.has(errorCode(error));
}

function errorCode(error: unknown): string {
  return (error as NodeJS.ErrnoException).code ?? "";
}

export type JsonFile =
  { state: "missing" } | { state: "damaged" } | { state: "read"; value: unknown };

/** Editors on Windows may put a byte-order mark in front, which is no JSON. */
function readText(path: string): string {
  return readFileSync(path, "utf8").replace(/^\uFEFF/, "");
}

export function readJsonFile(path: string): JsonFile {
  try {
    return { state: "read", value: JSON.parse(readText(path)) };
  } catch (error) {
    // Callers decide what an unreadable file means to them.
    return { state: errorCode(error) === "ENOENT" ? "missing" : "damaged" };
  }
}

export interface StoreFile<T> {
  /** Nothing when there is no file or it holds something else. */
  read(): T | undefined;
  /** Writes the whole record. What the store holds in memory stays good when that fails. */
  write(record: T): void;
  /** The same for a store that takes its change back: fails with a sentence when nothing was written. */
  writeOrFail(record: T): void;
}

/** A store's own file. One that can't be read is set aside before the first write. */
export function storeFile<T>(
  pathOf: () => string,
  isRightKind: (value: unknown) => value is T,
  failure: string,
): StoreFile<T> {
  let isDamaged = false;
  function replace(record: T) {
    const path = pathOf();
    if (isDamaged) setAside(path);
    isDamaged = false;
    writeFileAtomic(path, toJson(record));
  }
  return {
    read() {
      const file = readJsonFile(pathOf());
      const record = file.state === "read" && isRightKind(file.value) ? file.value : undefined;
      isDamaged = file.state !== "missing" && record === undefined;
      return record;
    },
    write(record) {
      try {
        replace(record);
      } catch (error) {
        console.error(failure, error);
      }
    },
    writeOrFail(record) {
      try {
        replace(record);
      } catch (error) {
        console.error(failure, error);
        throw new Error(writeFailure(errorCode(error)), { cause: error });
      }
    },
  };
}

function setAside(path: string): void {
  if (!existsSync(path)) return;
  let aside = `${path}.damaged`;
  for (let n = 2; existsSync(aside); n += 1) aside = `${path}.damaged-${n}`;
  renameSync(path, aside);
}

export interface DelayedWrite {
  /** Writes once the changes have paused. */
  schedule(): void;
  now(): void;
}

export function delayedWrite(delayMs: number, write: () => void): DelayedWrite {
  let timer: NodeJS.Timeout | undefined;
  return {
    schedule() {
      clearTimeout(timer);
      timer = setTimeout(write, delayMs);
    },
    now() {
      clearTimeout(timer);
      write();
    },
  };
}
