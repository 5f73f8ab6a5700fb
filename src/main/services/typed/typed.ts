import { createHash } from "node:crypto";
import { mkdir, readdir, readFile, rm } from "node:fs/promises";
import { join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import type { TypedValues } from "../../../shared/types/typed.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { writePiecesAtomic } from "../../base/files.ts";
import { handle } from "../../base/handlers.ts";
import { parseJson } from "../../base/parseJson.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";

// Each place has a small file of its own: a key pressed in one writes nothing of the others.

const state = runState(() => ({
  /** The last write of each place. */
  writes: new Map<string, Promise<void>>(),
  /** What each place is to hold, until that is on the disk. */
  newest: new Map<string, { value: unknown }>(),
}));

export function registerTypedIpc(): void {
  handle("typed", { all: typedValues, keep: keepTyped });
  onQuit(async () => void (await typedStored()));
}

/** Settles when everything that came in so far is on the disk, or has failed. */
const typedStored = () => Promise.allSettled(state().writes.values());

function keepTyped(place: string, value: unknown): Promise<void> {
  const { writes, newest } = state();
  const kept = { value };
  newest.set(place, kept);
  const before = writes.get(place) ?? Promise.resolve();
  const write = before
    .catch(() => {})
    // On a slow disk only the newest of those that wait is written.
    .then(() => (newest.get(place) === kept ? store(place, value) : undefined));
  writes.set(place, write);
  return write.finally(() => {
    if (writes.get(place) !== write) return;
    writes.delete(place);
    newest.delete(place);
  });
}

async function store(place: string, value: unknown): Promise<void> {
  const name = createHash("sha256").update(place).digest("hex").slice(0, 32);
  const path = join(folder(), `${name}.json`);
  if (value === null) return rm(path, { force: true });
  // Where there can be no folder, the write says so in a sentence.
  await mkdir(folder(), { recursive: true }).catch(() => {});
  await writePiecesAtomic(path, [Buffer.from(JSON.stringify({ place, value }))]);
}

export async function typedValues(): Promise<TypedValues> {
  await typedStored();
  const names = await readdir(folder()).catch(() => []);
  const files = await Promise.all(
    names
      .filter((name) => name.endsWith(".json"))
      .map((name) => readFile(join(folder(), name), "utf8").catch(() => "")),
  );
  return Object.fromEntries(
    files
      .map(parseJson)
      .filter(isRecord)
      .map(({ place, value }) => [String(place), value]),
  );
}

const folder = () => join(getDataDir(), "typed");
