import type { StoreApi } from "zustand";
import { isRecord } from "../../../../shared/isRecord.ts";
import { readJson, removeStored, writeStored } from "../../browser/uiStorage.ts";
import { saveBeforeLeaving } from "./leaving.ts";

const DELAY_MS = 1000;

/**
 * What only a button saves is still there after a crash, a power cut or a shutdown that asks nobody.
 * `unsaved` answers the part of the state that would be lost; the next start begins with it.
 */
export function keepThroughCrash<S extends object>(
  key: string,
  { getState, setState, subscribe }: StoreApi<S>,
  unsaved: (state: S) => Partial<S>,
): void {
  const kept = readJson(key);
  if (isRecord(kept)) setState(kept as Partial<S>);

  let timer: ReturnType<typeof setTimeout> | undefined;
  function write(): void {
    clearTimeout(timer);
    timer = undefined;
    const lost = unsaved(getState());
    if (Object.keys(lost).length > 0) writeStored(key, JSON.stringify(lost));
    else removeStored(key);
  }
  subscribe(() => {
    timer ??= setTimeout(write, DELAY_MS);
  });
  saveBeforeLeaving({
    async flush() {
      if (timer !== undefined) write();
    },
    hasFailed: () => false,
  });
}
