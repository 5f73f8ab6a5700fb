import {
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  type Stats,
  statSync,
  unlinkSync,
  writeFileSync,
} from "node:fs";
import { type FileHandle, open, readFile, rename, rm, writeFile } from "node:fs/promises";
import { hostname } from "node:os";
import { basename, dirname } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { fingerprint } from "../../shared/fingerprint.ts";
import { runState } from "./runState.ts";

const CHANGE_PATIENCE_MS = 1000;
/** Nobody notices it, and the program opens even where many files are held. */
const READ_PATIENCE_MS = 100;
const HELD_PAUSE_MS = 10;
const HELD_ON_WINDOWS = new Set(["EPERM", "EACCES"]);
/** Another program that is faster so many times in a row keeps the file to itself. */
const LATE_AT_MOST = 20;

/** Tells this computer and user from others that write into the same data folder. */
const OWNER = fingerprint(`${hostname()} ${process.getuid?.()}`).slice(0, 8);

/** Where the file's next text is written first. What a crash leaves there, the next write takes over. */
export const temporaryFor = (path: string): string => `${path}.${OWNER}.tmp`;

export function toJson(value: unknown): string {
  return JSON.stringify(value, null, 2);
}

/** Asked at the last moment: another program may have put a file there that nobody here has read. */
type MayReplace = () => boolean;

/** How many writes in a row came too late for their file. */
const timesLate = runState(() => new Map<string, number>());

/**
 * The new text stands on the disk whole, or the old one does. Answers the new file's version, null when it
 * may not take the old one's place: the caller makes it anew, and fails when that happens again and again.
 */
export function writeFileAtomic(
  path: string,
  text: string,
  mayReplace: MayReplace = () => true,
): string | null {
  const temporary = temporaryFor(path);
  try {
    const file = openSync(temporary, "w");
    try {
      writeFileSync(file, text, "utf8");
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    return patiently(CHANGE_PATIENCE_MS, () => takePlace(path, temporary, mayReplace));
  } catch (error) {
    removeLeftover(temporary);
    throw error;
  }
}

/** In one go: between the question and the answer another program may put a file there. */
function takePlace(path: string, temporary: string, mayReplace: MayReplace): string | null {
  if (!mayReplace()) {
    removeLeftover(temporary);
    countLate(path);
    return null;
  }
  timesLate().delete(path);
  const written = statSync(temporary);
  renameSync(temporary, path);
  return versionOfNew(written, path);
}

function countLate(path: string): void {
  const times = (timesLate().get(path) ?? 0) + 1;
  timesLate().set(path, times % LATE_AT_MOST);
  if (times === LATE_AT_MOST) throw new DiskRefusal(writeSentence("EBUSY"));
}

/** On a full disk what a failed write left would take the room that the next try, or another file, needs. */
export function removeLeftover(path: string): void {
  try {
    // Some versions of Node 24 take nothing away with rmSync where the path has Chinese letters.
    unlinkSync(path);
  } catch {
    // The failure that left it there is the one to tell.
  }
}

/**
 * The same for a long text, whose pieces are made while earlier ones are written: nobody waits. In a
 * folder of the creator's the temporary file has a name that no other file has.
 */
export async function writePiecesAtomic(
  path: string,
  pieces: Iterable<Buffer>,
  {
    temporary = temporaryFor(path),
    mayReplace = () => true,
  }: { temporary?: string; mayReplace?: MayReplace } = {},
): Promise<string | null> {
  try {
    const file = await open(temporary, "w");
    try {
      await writeFile(file, pieces);
      await file.sync();
    } finally {
      await file.close();
    }
    const old = await openOld(path);
    try {
      return await whenFree(async () => takePlace(path, temporary, mayReplace));
    } finally {
      await old?.close();
    }
  } catch (error) {
    removeLeftover(temporary);
    throw writeFailure(error);
  }
}

/**
 * Clearing away a long file takes the system a while, and it does so when the last one lets go. Left open
 * until the new file stands in its place, it keeps nobody waiting. Windows replaces no file that is open.
 */
async function openOld(path: string): Promise<FileHandle | null> {
  return process.platform === "win32" ? null : open(path).catch(() => null);
}

/** The same in a folder of the program's that may be missing. */
export async function writeInFolder(path: string, pieces: Iterable<Buffer>): Promise<void> {
  try {
    mkdirSync(dirname(path), { recursive: true });
  } catch (error) {
    throw writeFailure(error);
  }
  await writePiecesAtomic(path, pieces);
}

/** A file that can't be read or written for now; the message is the user's sentence. */
export class DiskRefusal extends Error {}

export function writeFailure(error: unknown): Error {
  const code = errorCode(error);
  if (!code) return error instanceof Error ? error : new Error(String(error));
  // The folder has just taken the temporary file: nothing is wrong with its rights.
  const isReplacing = (error as NodeJS.ErrnoException).syscall === "rename";
  const sentence = writeSentence(isReplacing && isHeld(error) ? "EBUSY" : code);
  return new DiskRefusal(sentence, { cause: error });
}

function writeSentence(code: string): string {
  if (["ENOSPC", "EDQUOT"].includes(code)) return "磁盘已满，没有存上。请先清出一些空间。";
  if (code === "EBUSY") return "文件正被另一个程序占用，没有存上。请关闭那个程序后再试。";
  if (["EACCES", "EPERM", "EROFS"].includes(code)) {
    return "文件夹不能写入，没有存上。请检查它的权限。";
  }
  return `没有写入磁盘（${code}）。`;
}

export function heldSentence(title: string, path: string): string {
  return `${title}暂时读不出来：${basename(path)} 正被另一个程序占用，或没有读取权限。请关闭那个程序，或稍后再试。`;
}

/** What keeps a file from being read: a program that has it open, or one that is still bringing it. */
export type HeldBy = "program" | "sync";

/** Why a change that the creator asks for can't be made while its file is held. */
export function heldRefusal(title: string, path: string, by: HeldBy): DiskRefusal {
  return new DiskRefusal(
    by === "program"
      ? heldSentence(title, path)
      : `${title}暂时不能改动：${basename(path)} 还没有同步完。请一分钟后再试。`,
  );
}

/** Renames a file or a folder, also one that another program still holds for a moment. */
export function renameWhenFree(from: string, to: string): Promise<void> {
  return whenFree(() => rename(from, to));
}

/** Removes a file or a folder in the same way. One that is missing is removed already. */
export function removeWhenFree(path: string): Promise<void> {
  return whenFree(() => rm(path, { recursive: true, force: true }));
}

/** The file's text, also when another program holds it for a moment. */
export function readWhenFree(path: string): Promise<string> {
  return whenFree(() => readFile(path, "utf8"));
}

async function whenFree<T>(work: () => Promise<T>): Promise<T> {
  const giveUpAt = performance.now() + CHANGE_PATIENCE_MS;
  for (;;) {
    try {
      return await work();
    } catch (error) {
      if (!isHeld(error) || performance.now() >= giveUpAt) throw error;
      await pause(HELD_PAUSE_MS);
    }
  }
}

/** Does it again and again while another program holds the file. */
function patiently<T>(patienceMs: number, work: () => T): T {
  const giveUpAt = performance.now() + patienceMs;
  for (;;) {
    try {
      return work();
    } catch (error) {
      if (!isHeld(error) || performance.now() >= giveUpAt) throw error;
      // A scanner or an indexer lets go within moments; the caller needs the result at once.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, HELD_PAUSE_MS);
    }
  }
}

function isHeld(error: unknown): boolean {
  const code = errorCode(error);
  return code === "EBUSY" || (process.platform === "win32" && HELD_ON_WINDOWS.has(code));
}

function errorCode(error: unknown): string {
  return (error as NodeJS.ErrnoException).code ?? "";
}

export type JsonFile =
  | { state: "missing" }
  /** What stands there is no JSON. */
  | { state: "damaged" }
  /** Another program keeps it to itself, or the system refuses to read it. */
  | { state: "held" }
  | { state: "read"; value: unknown };

/** A file that is held for a moment is read a moment later. */
export function readJsonFile(path: string, patienceMs = READ_PATIENCE_MS): JsonFile {
  let text: string;
  try {
    text = patiently(patienceMs, () => readFileSync(path, "utf8"));
  } catch (error) {
    return { state: errorCode(error) === "ENOENT" ? "missing" : "held" };
  }
  try {
    return { state: "read", value: JSON.parse(withoutMark(text)) };
  } catch {
    return { state: "damaged" };
  }
}

/** When the file was written last, or now. */
export function changedAt(path: string): string {
  const { mtime = new Date() } = statSync(path, { throwIfNoEntry: false }) ?? {};
  return mtime.toISOString();
}

/** Changes whenever another file takes the place; empty when there is none. */
export function fileVersion(path: string): string {
  try {
    return versionOf(statSync(path));
  } catch {
    return "";
  }
}

const versionOf = ({ mtimeMs, size, ino }: Stats): string => `${mtimeMs} ${size} ${ino}`;

/** Another program may have replaced it already: that file isn't the one that was `written`. */
function versionOfNew(written: Stats, path: string): string {
  const now = statSync(path, { throwIfNoEntry: false });
  // Some disks number a file anew when it gets its name.
  const isSame = now?.mtimeMs === written.mtimeMs && now.size === written.size;
  return versionOf(isSame ? now : written);
}

/** Puts the file that can't be used out of the way, under a name that is free. */
export function setAside(path: string): void {
  if (existsSync(path)) renameSync(path, freeName(`${path}.damaged`));
}

/**
 * Keeps what stands in the file, without some of its fields, before another text takes its place for
 * good. Answers the copy's path, or null when there is nothing to copy.
 */
export function copyBeside(path: string, leftOut: readonly string[] = []): string | null {
  if (!existsSync(path)) return null;
  const copy = freeName(`${path}.original`);
  try {
    if (leftOut.length === 0) copyFileSync(path, copy);
    else writeFileSync(copy, withoutFields(readFileSync(path, "utf8"), leftOut));
  } catch (error) {
    // Else each further try would leave another half.
    removeLeftover(copy);
    throw error;
  }
  return copy;
}

function withoutFields(json: string, leftOut: readonly string[]): string {
  const value: unknown = JSON.parse(withoutMark(json));
  return JSON.stringify(value, (name, own) => (leftOut.includes(name) ? undefined : own), 2);
}

/** Editors on Windows may put a byte-order mark in front, which is no JSON. */
function withoutMark(text: string): string {
  return text.replace(/^\uFEFF/, "");
}

function freeName(wanted: string): string {
  let name = wanted;
  for (let n = 2; existsSync(name); n += 1) name = `${wanted}-${n}`;
  return name;
}
