import { rmSync } from "node:fs";
import type { Project } from "../../../shared/types/project.ts";
import {
  copyBeside,
  DiskRefusal,
  fileVersion,
  removeWhenFree,
  writePiecesAtomic,
} from "../../base/files.ts";
import { jsonPieces } from "../../base/jsonPieces.ts";
import { runState } from "../../base/runState.ts";
import { heldSentence } from "../../base/store.ts";
import { readProjectFile } from "./projectFile.ts";

const WORKS_AT_MOST = 3;
const UNUSED_MS = 10 * 60_000;

/** A work in use. Its newest state counts from the moment of the change, before the disk has it. */
interface Work {
  /** Null once it is removed. */
  project: Project | null;
  /** Which file held the state when it was last read or written. */
  version: string;
  /** The file holds something that the project doesn't. */
  isMended: boolean;
  waiting: { resolve(): void; reject(error: unknown): void }[];
  writing: Promise<void> | null;
  unused: NodeJS.Timeout;
}

/** By path, the one used last at the end. */
const state = runState(() => ({ works: new Map<string, Work>() }));

/** Null for a file that is missing or holds no project; fails for one that can't be read now. */
export function readProject(path: string): Project | null {
  const version = fileVersion(path);
  const known = state().works.get(path);
  if (known && isCurrent(known, version)) {
    if (known.project || known.writing) markUsed(path, known);
    else giveUp(path, known);
    return known.project;
  }
  const file = readProjectFile(path);
  if (file.state === "held") throw new DiskRefusal(heldSentence("作品", path));
  if (known) giveUp(path, known);
  if (file.state !== "read") return null;
  const { project, isMended } = file;
  markUsed(path, newWork(path, { project, isMended, version }));
  return project;
}

/**
 * Takes the state over at once, or the removal for null, and settles when the disk has it. States that
 * come in while another one is written wait together for the next write.
 */
export async function storeProject(path: string, project: Project | null): Promise<void> {
  const work = state().works.get(path) ?? newWork(path, {});
  if (work.project === project && project && !work.writing) return;
  markUsed(path, work);
  work.project = project;
  await new Promise<void>((resolve, reject) => {
    work.waiting.push({ resolve, reject });
    work.writing ??= writeWaiting(path, work);
  });
}

/** The work's newest state, null for a removed one; nothing when only the file can tell it. */
export function projectInMemory(
  path: string,
  version: string,
): { project: Project | null; isStored: boolean } | undefined {
  const work = state().works.get(path);
  if (!work || !isCurrent(work, version)) return undefined;
  return { project: work.project, isStored: work.writing === null };
}

/** Settles when the disk has all that the memory has. */
export async function projectsStored(): Promise<void> {
  await Promise.all([...state().works.values()].map(({ writing }) => writing));
}

async function writeWaiting(path: string, work: Work): Promise<void> {
  while (work.waiting.length > 0) {
    const served = work.waiting;
    work.waiting = [];
    try {
      if (work.project) await write(path, work, work.project);
      else await remove(path);
      work.version = fileVersion(path);
      for (const { resolve } of served) resolve();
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
}

async function write(path: string, work: Work, project: Project): Promise<void> {
  const original = work.isMended ? copyBeside(path) : null;
  try {
    await writePiecesAtomic(path, jsonPieces(project));
  } catch (error) {
    // The file stays as it is: the next try copies it again.
    if (original) rmSync(original, { force: true });
    throw error;
  }
  work.isMended = false;
}

async function remove(path: string): Promise<void> {
  try {
    await removeWhenFree(path);
  } catch (error) {
    const reason = "它的文件正被另一个程序占用，或文件夹不能写入。";
    throw new Error(`作品没有删除：${reason}`, { cause: error });
  }
}

/** Either the file is still to be written, or it is the one that the memory knows. */
function isCurrent({ writing, version }: Work, versionNow: string): boolean {
  return writing !== null || version === versionNow;
}

function newWork(path: string, read: Partial<Work>): Work {
  const unused = setTimeout(() => {
    if (work.writing) unused.refresh();
    else giveUp(path, work);
  }, UNUSED_MS).unref();
  const work: Work = {
    project: null,
    version: "",
    isMended: false,
    waiting: [],
    writing: null,
    unused,
    ...read,
  };
  return work;
}

function markUsed(path: string, work: Work): void {
  const { works } = state();
  work.unused.refresh();
  works.delete(path);
  works.set(path, work);
  const others = [...works].filter(([, other]) => other !== work && !other.writing);
  for (const [oldest, its] of others.slice(0, Math.max(0, works.size - WORKS_AT_MOST))) {
    giveUp(oldest, its);
  }
}

function giveUp(path: string, work: Work): void {
  clearTimeout(work.unused);
  const { works } = state();
  if (works.get(path) === work) works.delete(path);
}
