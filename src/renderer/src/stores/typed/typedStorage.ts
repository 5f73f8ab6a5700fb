import { removeStored, writeStored } from "../../browser/uiStorage.ts";
import { typedUnder, writeTyped } from "./typedPlaces.ts";

const NAME = "storage";
/** The engine has written its storage to the disk by then. */
const WRITTEN_AFTER_MS = 300_000;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

function writeToCore(key: string, text: string | null): void {
  const place = `${NAME}/${key}`;
  clearTimeout(timers.get(key));
  void writeTyped(place, text);
  if (text === null) return;
  const forget = () => void writeTyped(place, null);
  timers.set(key, setTimeout(forget, WRITTEN_AFTER_MS));
}

/** As `writeStored`, for what a creator wrote: a crash before the engine's next write loses none of it. */
export function writeSafely(key: string, text: string): boolean {
  writeToCore(key, text);
  return writeStored(key, text);
}

export function forgetStored(key: string): boolean {
  writeToCore(key, null);
  return removeStored(key);
}

/** After the start: what the engine hadn't written yet. */
export function putStorageBack(): void {
  for (const [key, text] of Object.entries(typedUnder(NAME))) writeSafely(key, String(text));
}
