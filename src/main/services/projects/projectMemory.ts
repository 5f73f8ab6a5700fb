import { statSync } from "node:fs";
import { rm } from "node:fs/promises";
import { basename } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import type { Project } from "../../../shared/types/project.ts";
import { readJsonFile, writePiecesAtomic } from "../../base/files.ts";
import { runState } from "../../base/runState.ts";
import { completeProject } from "./completeProject.ts";
import { projectJson } from "./projectJson.ts";

const WORKS_AT_MOST = 3;
const UNUSED_MS = 10 * 60_000;

/** A work in use. Its newest state counts from the moment of the change, before the disk has it. */
interface Work {
  /** Null once it is removed. */
  project: Project | null;
  /** Which file held the state when it was last read or written. */
  version: string;
  waiting: { resolve(): void; reject(error: unknown): void }[];
  writing: Promise<void> | null;
  unused: NodeJS.Timeout;
}

/** By path, the one used last at the end. */
const state = runState(() => ({ works: new Map<string, Work>() }));

/** Null for a file that is missing or holds no project. */
export function readProject(path: string): Project | null {
  const version = fileVersion(path);
  const work = state().works.get(path) ?? newWork(path);
  if (!isCurrent(work, version)) Object.assign(work, { version, project: loadProject(path) });
  if (work.project || work.writing) markUsed(path, work);
  else giveUp(path, work);
  return work.project;
}

/**
 * Takes the state over at once, or the removal for null, and settles when the disk has it. States that
 * come in while another one is written wait together for the next write.
 */
export async function storeProject(path: string, project: Project | null): Promise<void> {
  const work = state().works.get(path) ?? newWork(path);
  if (work.project === project && project && !work.writing) return;
  markUsed(path, work);
  work.project = project;
  await new Promise<void>((resolve, reject) => {
    work.waiting.push({ resolve, reject });
    work.writing ??= writeWaiting(path, work);
  });
}

/** The work's newest state, or undefined when only the file can tell it. */
export function projectInMemory(path: string, version: string): Project | null | undefined {
  const work = state().works.get(path);
  return work && isCurrent(work, version) ? work.project : undefined;
}

/** Settles when the disk has all that the memory has. */
export async function projectsStored(): Promise<void> {
  await Promise.all([...state().works.values()].map(({ writing }) => writing));
}

/** Changes whenever another file takes the place; empty when there is none. */
export function fileVersion(path: string): string {
  try {
    const { mtimeMs, size, ino } = statSync(path);
    return `${mtimeMs} ${size} ${ino}`;
  } catch {
    return "";
  }
}

async function writeWaiting(path: string, work: Work): Promise<void> {
  while (work.waiting.length > 0) {
    const served = work.waiting;
    work.waiting = [];
    try {
      if (work.project) await writePiecesAtomic(path, projectJson(work.project));
      else await rm(path, { force: true });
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

/** Either the file is still to be written, or it is the one that the memory knows. */
function isCurrent({ writing, version }: Work, versionNow: string): boolean {
  return writing !== null || version === versionNow;
}

function newWork(path: string): Work {
  const unused = setTimeout(() => {
    if (work.writing) unused.refresh();
    else giveUp(path, work);
  }, UNUSED_MS).unref();
  const work: Work = { project: null, version: "", waiting: [], writing: null, unused };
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

/** From its file, to be looked at once. */
export function loadProject(path: string): Project | null {
  const file = readJsonFile(path);
  if (file.state !== "read" || !isRecord(file.value) || !file.value.id) return null;
  // A copied file holds the id of the first one, and is a work of its own.
  const id = basename(path, ".json");
  const { mtime = new Date() } = statSync(path, { throwIfNoEntry: false }) ?? {};
  return completeProject({ ...(file.value as unknown as Project), id }, mtime.toISOString());
}
