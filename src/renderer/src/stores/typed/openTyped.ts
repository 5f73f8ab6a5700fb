import { isRecord } from "../../../../shared/isRecord.ts";
import { readJson, removeStored } from "../../browser/uiStorage.ts";
import { readTyped, tellRead, typedUnder, writeTyped } from "./typedPlaces.ts";
import { putTypedBack } from "./typedRecords.ts";
import { putStorageBack } from "./typedStorage.ts";

/** Where earlier versions left typed texts, and the names under which they lie now. */
const EARLIER_KEYS = {
  "iw.draft": "draft",
  "iw.typedScripts": "scripts",
  "iw.typedRewrites": "rewrites",
  "iw.synopsis": "synopsis",
  "iw.polish": "polish",
  "iw.videoPrompts": "videoPrompts",
  "iw.unsentPrompts": "directorPrompts",
};

/** Gives the stores what was typed before this start. No page may be drawn earlier. */
export async function openTyped(): Promise<void> {
  await readTyped();
  putStorageBack();
  for (const [key, name] of Object.entries(EARLIER_KEYS)) void takeOver(key, name);
  tellRead();
  await putTypedBack();
}

async function takeOver(key: string, name: string): Promise<void> {
  const texts = readJson(key);
  const known = typedUnder(name);
  const entries = isRecord(texts) ? Object.entries(texts) : [];
  const taken = await Promise.all(
    entries
      .filter(([place]) => !(place in known))
      .map(([place, value]) => writeTyped(`${name}/${place}`, value)),
  );
  if (taken.every(Boolean)) removeStored(key);
}
