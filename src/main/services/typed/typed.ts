import { createHash } from "node:crypto";
import { mkdir, readdir, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import type { TypedValues } from "../../../shared/types/typed.ts";
import { repliesAround } from "../../../shared/workReplies.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { heldSentence, readWhenFree, writePiecesAtomic } from "../../base/files.ts";
import { handle } from "../../base/handlers.ts";
import { notify } from "../../base/notices.ts";
import { parseJson } from "../../base/parseJson.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";

// Each place has a small file of its own: a key pressed in one writes nothing of the others.

const state = runState(() => ({
  /**
   * The last write of each store. One follows the other: a text that was replaced is on the disk before the
   * one in its place.
   */
  writes: new Map<string, Promise<void>>(),
  /** What each place is to hold, until that is on the disk. */
  newest: new Map<string, { value: unknown }>(),
}));

export function registerTypedIpc(): void {
  handle("typed", { all: typedValues, get: readTyped, keep: writeTyped });
  onQuit(async () => void (await typedStored()));
}

/** Settles when everything that came in so far is on the disk, or has failed. */
const typedStored = () => Promise.allSettled(state().writes.values());

const storeOf = (place: string) => place.split("/", 1).join();

function writeTyped(place: string, value: unknown): Promise<void> {
  const { writes, newest } = state();
  const name = storeOf(place);
  const own = { value };
  newest.set(place, own);
  const before = writes.get(name) ?? Promise.resolve();
  const write = before
    .catch(() => {})
    // On a slow disk only the newest of those that wait is written.
    .then(() => (newest.get(place) === own ? store(place, value) : undefined));
  writes.set(name, write);
  return write.finally(() => {
    if (newest.get(place) === own) newest.delete(place);
    if (writes.get(name) === write) writes.delete(name);
  });
}

async function store(place: string, value: unknown): Promise<void> {
  const path = fileOf(place);
  if (value === null) {
    await rm(path, { force: true });
    return rm(folderOf(place), { recursive: true, force: true });
  }
  // Where there can be no folder, the write says so in a sentence.
  await mkdir(dirname(path), { recursive: true }).catch(() => {});
  await writePiecesAtomic(path, [Buffer.from(JSON.stringify({ place, value }))]);
}

async function readTyped(place: string): Promise<unknown> {
  await state()
    .writes.get(storeOf(place))
    ?.catch(() => {});
  const file = parseJson(await readWhenFree(fileOf(place)).catch(() => ""));
  return isRecord(file) ? file.value : null;
}

async function typedValues(): Promise<TypedValues> {
  const files = await Promise.all(
    (await typedFiles()).map(async (path) => ({ path, file: parseJson(await readOrTell(path)) })),
  );
  return Object.fromEntries(
    files.flatMap(({ path, file }) => {
      if (!isRecord(file)) return [];
      const place = String(file.place);
      // A sync program leaves copies of other days under names of its own.
      return fileOf(place) === path ? [[place, file.value]] : [];
    }),
  );
}

/** Which of these words stand in nothing that was typed. Fails while a file of it can't be read. */
export async function namedNowhere(words: readonly string[]): Promise<string[]> {
  const typed = (await Promise.all((await typedFiles()).map(readIfThere))).join();
  return words.filter((word) => !typed.includes(word));
}

async function typedFiles(): Promise<string[]> {
  await typedStored();
  const names = await readdir(folder()).catch(() => []);
  return names.filter((name) => name.endsWith(".json")).map((name) => join(folder(), name));
}

async function readIfThere(path: string): Promise<string> {
  try {
    return await readWhenFree(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return "";
    throw error;
  }
}

function readOrTell(path: string): Promise<string> {
  return readIfThere(path).catch((error) => {
    console.error("[typed]", error);
    notify("typed held", heldSentence("上次写下、还没有存进作品的文字", path));
    return "";
  });
}

const folder = () => join(getDataDir(), "typed");

const nameOf = (place: string) => createHash("sha256").update(place).digest("hex").slice(0, 32);

/** Of what lies together, apart from the files that each start reads. */
const folderOf = (places: string) => join(folder(), nameOf(places));

function fileOf(place: string): string {
  const around = repliesAround(place);
  return join(around ? folderOf(around) : folder(), `${nameOf(place)}.json`);
}
