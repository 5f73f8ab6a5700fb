import { basename } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { frozen } from "../../../shared/frozen.ts";
import type { Project } from "../../../shared/types/project.ts";
import {
  changedAt,
  copyBeside,
  fileVersion,
  type HeldBy,
  heldRefusal,
  removeLeftover,
  removeWhenFree,
  setAside,
  writePiecesAtomic,
} from "../../base/files.ts";
import { jsonPieces } from "../../base/jsonPieces.ts";
import { onLookAgain } from "../../base/lookAgain.ts";
import { pushToRenderer } from "../../base/push.ts";
import { runState } from "../../base/runState.ts";
import { ARRIVING_MS } from "../../base/storeFile.ts";
import { readProjectFile } from "./projectFile.ts";

const WORKS_AT_MOST = 3;
const UNUSED_MS = 10 * 60_000;

type Make = (project: Project | null) => Project | null;

interface Change {
  make: Make;
  /** What it has made of the newest state. */
  made: Project | null;
  resolve(made: Project | null): void;
  reject(error: unknown): void;
}

interface Held {
  by: HeldBy;
  version: string;
  /** The work is taking the place of a file that nobody has brought whole. */
  writing?: Promise<void>;
}

/** A work in use. Its newest state counts from the moment of the change, before the disk has it. */
interface Work {
  /** Null once it is removed. */
  project: Project | null;
  /** As the disk has it. */
  stored: Project | null;
  /** Which file holds that. */
  version: string;
  /** Why the present file can't be read: another program keeps it, or hasn't brought it whole. */
  held: Held | null;
  /** The file holds something that the project doesn't. */
  isMended: boolean;
  waiting: Change[];
  writing: Promise<void> | null;
  unused: NodeJS.Timeout;
}

const state = runState(() => {
  onLookAgain(lookAtAll);
  return {
    /** By path, the one used last at the end. */
    works: new Map<string, Work>(),
    /** Every file that was read or written in this run, and how often another program replaced it. */
    files: new Map<string, { version: string; timesReplaced: number }>(),
  };
});

/** Null for a file that is missing or holds no project; fails for one that can't be read now. */
export function readProject(path: string): Project | null {
  const work = look(path);
  if (work) markUsed(path, work);
  return work?.project ?? null;
}

/** How often another program has replaced the work's file in this run. */
export function replacedTimes(path: string): number {
  return state().files.get(path)?.timesReplaced ?? 0;
}

/** The work as its file holds it now; while that can't be read, as it was. */
function look(path: string): Work | null {
  const version = fileVersion(path);
  const known = state().works.get(path);
  if (known?.version === version) known.held = null;
  if (known && isCurrent(known, version)) return known;
  const file = readProjectFile(path, known ? 0 : undefined);
  if (file.state === "read") {
    if (known) giveUp(path, known);
    const project = frozen(file.project);
    const work = newWork(path, { project, stored: project, isMended: file.isMended, version });
    markUsed(path, work);
    noteVersion(path, version);
    return work;
  }
  const by = file.state === "held" ? "program" : "sync";
  if (known?.project && file.state !== "missing") {
    hold(path, known, { by, version });
    return known;
  }
  if (known) giveUp(path, known);
  const isArriving =
    file.state === "damaged" && Date.now() - Date.parse(changedAt(path)) < ARRIVING_MS;
  if (file.state === "held" || isArriving) throw refusal(path, by);
  return null;
}

function hold(path: string, work: Work, held: Held): void {
  work.held = held;
  if (held.by === "program") return;
  setTimeout(() => void stopWaiting(path, work, held), ARRIVING_MS).unref();
}

const refusal = (path: string, by: HeldBy) => heldRefusal("作品", path, by);

/** The window hears of a work that another program has replaced, and may read it at once. */
function noteVersion(path: string, version: string, isOwn = false): void {
  const { files } = state();
  const known = files.get(path);
  const isReplaced = !isOwn && known !== undefined && known.version !== version;
  files.set(path, { version, timesReplaced: replacedTimes(path) + (isReplaced ? 1 : 0) });
  if (isReplaced) pushToRenderer("changedElsewhere", basename(path, ".json"));
}

/** The creator is back: works that were read in this run may have changed meanwhile. */
async function lookAtAll(): Promise<void> {
  for (const path of state().files.keys()) {
    // Hundreds of files on a slow disk keep nobody else waiting.
    await nextTurn();
    const present = fileVersion(path);
    if (!present || present === state().files.get(path)?.version) continue;
    if (state().works.has(path)) look(path);
    else noteVersion(path, present);
  }
}

/**
 * Changes the newest state, and settles with what was made of it when the disk has that. States that
 * come in while another one is written wait together for the next write. `make` runs again when another
 * program has replaced the file meanwhile.
 */
export async function changeStored(path: string, make: Make): Promise<Project | null> {
  const known = look(path);
  if (known?.held) throw refusal(path, known.held.by);
  const made = frozen(make(known?.project ?? null));
  if (known && made === known.project && !known.writing) return made;
  return store(path, make, made);
}

/** Takes a new work over, or the removal for null, whatever the file holds. */
export async function storeProject(path: string, project: Project | null): Promise<void> {
  await store(path, () => project, frozen(project));
}

function store(path: string, make: Make, made: Project | null): Promise<Project | null> {
  const work = state().works.get(path) ?? newWork(path, {});
  markUsed(path, work);
  work.project = made;
  return new Promise((resolve, reject) => {
    work.waiting.push({ make, made, resolve, reject });
    work.writing ??= writeWaiting(path, work);
  });
}

/** The work's newest state, null for a removed one; nothing when only the file can tell it. */
export function projectInMemory(
  path: string,
): { project: Project | null; isStored: boolean } | undefined {
  const work = state().works.has(path) && look(path);
  if (!work) return undefined;
  return { project: work.project, isStored: !work.writing && !work.held };
}

/** Settles when the disk has all that the memory has. */
export async function projectsStored(): Promise<void> {
  const works = [...state().works];
  await Promise.all(
    works.map(([path, work]) =>
      work.held?.by === "sync" ? stopWaiting(path, work, work.held) : work.writing,
    ),
  );
}

async function stopWaiting(path: string, work: Work, held: Held): Promise<void> {
  // It has come meanwhile, or the work was removed.
  if (state().works.get(path) !== work || work.held !== held || !work.project) return;
  held.writing ??= writeAnew(path, work, held, work.project);
  await held.writing;
}

async function writeAnew(path: string, work: Work, held: Held, project: Project): Promise<void> {
  try {
    const version = await writePiecesAtomic(path, jsonPieces(project), {
      mayReplace() {
        if (work.project !== project || fileVersion(path) !== held.version) return false;
        setAside(path);
        held.version = fileVersion(path);
        return true;
      },
    });
    if (version === null) return;
    work.version = version;
    noteVersion(path, version, true);
  } catch (error) {
    console.error("[projects]", error);
    hold(path, work, { by: "sync", version: held.version });
  }
}

async function writeWaiting(path: string, work: Work): Promise<void> {
  while (work.waiting.length > 0) {
    const served = work.waiting;
    work.waiting = [];
    try {
      const { project } = work;
      const version = project ? await write(path, work, project) : await remove(path);
      if (version === null) {
        work.waiting.unshift(...served);
        changeAgain(path, work);
        continue;
      }
      work.stored = project;
      work.version = version;
      noteVersion(path, version, true);
      for (const { resolve, made } of served) resolve(made);
    } catch (error) {
      if (work.waiting.length > 0) {
        // The next state holds these changes too.
        work.waiting.unshift(...served);
        continue;
      }
      // Whoever changed it hears that it failed: what the disk has counts again.
      giveUp(path, work);
      for (const { reject } of served) reject(error);
    }
  }
  work.writing = null;
  if (!work.project) giveUp(path, work);
}

/** Another program was faster than the write: what waits is laid over its file. */
function changeAgain(path: string, work: Work): void {
  const version = fileVersion(path);
  const file = readProjectFile(path);
  const by = file.state === "held" ? "program" : "sync";
  if (file.state === "read") {
    Object.assign(work, { stored: frozen(file.project), isMended: file.isMended, version });
  } else if (file.state === "missing") Object.assign(work, { stored: null, version });
  else hold(path, work, { by, version });
  work.project = work.stored;
  if (file.state === "read") noteVersion(path, version);
  work.waiting = work.waiting.filter((change) => {
    try {
      if (work.held) throw refusal(path, by);
      change.made = frozen(change.make(work.project));
      work.project = change.made;
      return true;
    } catch (error) {
      change.reject(error);
      return false;
    }
  });
}

/** Null when another program has put a file there that nobody has read. */
async function write(path: string, work: Work, project: Project): Promise<string | null> {
  const original = work.isMended ? copyBeside(path) : null;
  let version: string | null = null;
  try {
    version = await writePiecesAtomic(path, jsonPieces(project), {
      mayReplace: () => fileVersion(path) === work.version,
    });
    return version;
  } finally {
    if (version !== null) work.isMended = false;
    // The file stays as it is: the next try copies it again.
    else if (original) removeLeftover(original);
  }
}

async function remove(path: string): Promise<string> {
  try {
    await removeWhenFree(path);
    return "";
  } catch (error) {
    const reason = "它的文件正被另一个程序占用，或文件夹不能写入。";
    throw new Error(`作品没有删除：${reason}`, { cause: error });
  }
}

/** Either the file is still to be written, or it is the one that the memory knows, be it a half one. */
function isCurrent({ writing, version, held }: Work, versionNow: string): boolean {
  const isKnownHalf = held?.by === "sync" && held.version === versionNow;
  return writing !== null || version === versionNow || isKnownHalf;
}

function newWork(path: string, read: Partial<Work>): Work {
  const unused = setTimeout(() => {
    if (isNeeded(work)) unused.refresh();
    else giveUp(path, work);
  }, UNUSED_MS).unref();
  const work: Work = {
    project: null,
    stored: null,
    version: "",
    held: null,
    isMended: false,
    waiting: [],
    writing: null,
    unused,
    ...read,
  };
  return work;
}

/** Nothing but the memory has its newest state. */
const isNeeded = ({ writing, held }: Work): boolean => writing !== null || held !== null;

function markUsed(path: string, work: Work): void {
  const { works } = state();
  work.unused.refresh();
  works.delete(path);
  works.set(path, work);
  const others = [...works].filter(([, other]) => other !== work && !isNeeded(other));
  for (const [oldest, its] of others.slice(0, Math.max(0, works.size - WORKS_AT_MOST))) {
    giveUp(oldest, its);
  }
}

function giveUp(path: string, work: Work): void {
  clearTimeout(work.unused);
  const { works } = state();
  if (works.get(path) === work) works.delete(path);
}
