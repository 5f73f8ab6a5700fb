import { removeStored, writeStored } from "../../browser/uiStorage.ts";
import { heldUnder, holdTyped } from "./typedPlaces.ts";

const NAME = "storage";
/** The engine has written its storage to the disk by then. */
const WRITTEN_AFTER_MS = 300_000;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

function hold(key: string, text: string | null): void {
  const place = `${NAME}/${key}`;
  clearTimeout(timers.get(key));
  void holdTyped(place, text);
  if (text === null) return;
  const letGo = () => void holdTyped(place, null);
  timers.set(key, setTimeout(letGo, WRITTEN_AFTER_MS));
}

/** As `writeStored`, for what a creator wrote: a crash before the engine's next write loses none of it. */
export function keepStored(key: string, text: string): boolean {
  hold(key, text);
  return writeStored(key, text);
}

export function forgetStored(key: string): boolean {
  hold(key, null);
  return removeStored(key);
}

/** After the start: what the engine hadn't written yet. */
export function putStorageBack(): void {
  for (const [key, text] of Object.entries(heldUnder(NAME))) keepStored(key, String(text));
}
