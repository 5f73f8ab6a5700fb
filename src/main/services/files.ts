import {
  closeSync,
  existsSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  writeFileSync,
} from "node:fs";

const RENAME_PATIENCE_MS = 1000;
const RENAME_PAUSE_MS = 20;
const HELD_BY_ANOTHER_PROGRAM = new Set(["EPERM", "EBUSY", "EACCES"]);

export function toJson(value: unknown): string {
  return JSON.stringify(value, null, 2);
}

/** The new text stands on the disk whole, or the old one does. */
export function writeFileAtomic(path: string, text: string): void {
  const temporary = `${path}.tmp`;
  const file = openSync(temporary, "w");
  try {
    writeFileSync(file, text, "utf8");
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
  renamePatiently(temporary, path);
}

function renamePatiently(from: string, to: string): void {
  const giveUpAt = Date.now() + RENAME_PATIENCE_MS;
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      const held = process.platform === "win32" && HELD_BY_ANOTHER_PROGRAM.has(errorCode(error));
      if (!held || Date.now() >= giveUpAt) throw error;
      // A scanner or an indexer lets go within moments; the caller needs the result at once.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RENAME_PAUSE_MS);
    }
  }
}

function errorCode(error: unknown): string {
  return (error as NodeJS.ErrnoException).code ?? "";
}

export type JsonFile =
  { state: "missing" } | { state: "damaged" } | { state: "read"; value: unknown };

export function readJsonFile(path: string): JsonFile {
  try {
    return { state: "read", value: JSON.parse(readFileSync(path, "utf8")) };
  } catch (error) {
    // Callers decide what an unreadable file means to them.
    return { state: errorCode(error) === "ENOENT" ? "missing" : "damaged" };
  }
}

/** Moves an unreadable file out of the way of the next write, under a free name. */
export function setAside(path: string): void {
  if (!existsSync(path)) return;
  let aside = `${path}.damaged`;
  for (let n = 2; existsSync(aside); n += 1) aside = `${path}.damaged-${n}`;
  renameSync(path, aside);
}

export interface DelayedWrite {
  /** Writes once the changes have paused. */
  schedule(): void;
  cancel(): void;
}

export function delayedWrite(delayMs: number, write: () => void): DelayedWrite {
  let timer: NodeJS.Timeout | undefined;
  return {
    schedule() {
      clearTimeout(timer);
      timer = setTimeout(write, delayMs);
    },
    cancel() {
      clearTimeout(timer);
    },
  };
}
