import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { setImmediate as nextTurn, setTimeout as pause } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { isDeepStrictEqual } from "node:util";
import { newestFirst } from "../../../shared/newestFirst.ts";
import { named, oneOf, optional, record, type TypeOf, text } from "../../../shared/shape.ts";
import {
  type ProjectBrief,
  projectBrief,
  type UnreadableWork,
} from "../../../shared/types/project.ts";
import { briefOf } from "../../../shared/work/projectBrief.ts";
import { getProjectsDir } from "../../base/dataFolder.ts";
import { fileVersion, readWhenFree } from "../../base/files.ts";
import { parseJson } from "../../base/parseJson.ts";
import { runState } from "../../base/runState.ts";
import { createStore } from "../../base/store.ts";
import { readProjectFile } from "./projectFile.ts";
import { projectInMemory } from "./projectMemory.ts";

/** Scanners let go of a file within that time. */
const HELD_MS = 100;

/** What the list knows of a file. */
const entry = record({
  /** Of the file that it was read from. */
  version: text(),
  state: oneOf(["read", "damaged", "held"], "held"),
  /** As last read: of a file that can't be read now, an earlier one. */
  brief: optional(projectBrief),
});
type Entry = TypeOf<typeof entry>;

/** Another version of the program may have counted otherwise. Its core is one file. */
const MADE_BY = createHash("sha256")
  .update(readFileSync(fileURLToPath(import.meta.url)))
  .digest("base64url");

/** By file name. Hundreds of long books needn't be read for the first list after a start. */
const store = createStore({
  name: "project-list.json",
  shape: record({ madeBy: text(), entries: named(entry) }),
  open: (stored) => (stored?.madeBy === MADE_BY ? stored.entries : {}),
  close: (entries) => ({ madeBy: MADE_BY, entries }),
  delayMs: 2000,
});

const state = runState(() => ({ entries: new Map(Object.entries(store.get())) }));

export async function listProjects(): Promise<ProjectBrief[]> {
  const entries = await readEntries();
  return entries
    .flatMap(({ state, brief }) => (brief && state !== "damaged" ? [brief] : []))
    .sort(newestFirst);
}

export async function unreadableWorks(): Promise<UnreadableWork[]> {
  const entries = await readEntries();
  return entries
    .filter(({ state, brief }) => state === "damaged" || (state === "held" && !brief))
    .map(({ path, state, brief }) => ({
      folder: dirname(path),
      fileName: basename(path),
      title: brief?.title || titleIn(path),
      isHeld: state === "held",
    }));
}

async function readEntries(): Promise<(Entry & { path: string })[]> {
  let isAnyHeld = false;
  for (const path of projectFiles()) {
    if (readEntry(path)?.state === "held") isAnyHeld = true;
    // Hundreds of long books take a while at first: other calls get their turn in between.
    await nextTurn();
  }
  if (isAnyHeld) await pause(HELD_MS);
  const files = projectFiles();
  const entries = files.flatMap((path) => {
    const entry = readEntry(path);
    return entry ? [{ path, ...entry }] : [];
  });
  storeEntries(files);
  return entries;
}

function projectFiles(): string[] {
  const folder = getProjectsDir();
  return readdirSync(folder)
    .filter((name) => name.endsWith(".json"))
    .map((name) => join(folder, name));
}

/** Whether the text stands in any work. One that can't be read now may have it. */
export async function isInAnyWork(text: string): Promise<boolean> {
  for (const path of projectFiles()) {
    const { project, isStored } = projectInMemory(path) ?? { isStored: true };
    const content = isStored ? await readWhenFree(path).catch(() => text) : JSON.stringify(project);
    if (content.includes(text)) return true;
  }
  return false;
}

/** Null for one that is removed. */
function readEntry(path: string): Entry | null {
  const version = fileVersion(path);
  const { entries } = state();
  const name = basename(path);
  const known = entries.get(name);
  const inMemory = projectInMemory(path);
  if (inMemory ? !inMemory.project : !version) return null;
  if (!inMemory?.project) {
    if (known?.version === version && known.state !== "held") return known;
    const read = entryOf(path, version, known);
    entries.set(name, read);
    return read;
  }
  const newest: Entry = {
    // The file may still hold an earlier state.
    version: inMemory.isStored ? version : "",
    state: "read",
    brief: briefOf(inMemory.project),
  };
  if (!isDeepStrictEqual(known, newest)) entries.set(name, newest);
  return newest;
}

function entryOf(path: string, version: string, known: Entry | undefined): Entry {
  const file = readProjectFile(path, 0);
  if (file.state === "read") return { version, state: "read", brief: briefOf(file.project) };
  return { version, state: file.state === "held" ? "held" : "damaged", brief: known?.brief };
}

function storeEntries(files: string[]): void {
  const { entries } = state();
  const names = new Set(files.map((path) => basename(path)));
  for (const name of entries.keys()) if (!names.has(name)) entries.delete(name);
  const stored = store.get();
  const isSame =
    entries.size === Object.keys(stored).length &&
    [...entries].every(([name, entry]) => stored[name] === entry);
  if (!isSame) store.changeSoon(() => Object.fromEntries(entries));
}

/** What is left of a damaged file often begins as the work did. */
function titleIn(path: string): string {
  try {
    const [, title] = /"title":\s*("(?:[^"\\]|\\.)*")/.exec(readFileSync(path, "utf8")) ?? [];
    return String(parseJson(title ?? '""'));
  } catch {
    return "";
  }
}
