import type { StoreApi } from "zustand";
import type { TypedValues } from "../../../../shared/types/typed.ts";
import type { TextHome } from "../../widgets/textHome.ts";
import { saveBeforeLeaving } from "../projects/leaving.ts";
import { heldUnder, holdTyped, whenRead } from "./typedPlaces.ts";

/** Also in the middle of typing. */
export const KEEP_DELAY_MS = 500;

interface KeptTyping extends TextHome {
  /** Settles when the disk has what the store holds now. */
  write(): Promise<void>;
}

/**
 * What a store holds and nothing else does outlives the program, however that ends: the next start begins
 * with it. `unsaved` answers that part of the state. Each entry is written on its own, when another value
 * takes its place.
 */
export function keepTyped<S extends object>(
  name: string,
  { getState, setState, subscribe }: StoreApi<S>,
  unsaved: (state: S) => Partial<S>,
): KeptTyping {
  let known: TypedValues = {};
  whenRead(() => {
    known = heldUnder(name);
    if (Object.keys(known).length > 0) setState(known as Partial<S>);
  });

  let timer: ReturnType<typeof setTimeout> | undefined;
  async function write(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    const before = known;
    known = { ...unsaved(getState()) };
    const places = new Set([...Object.keys(before), ...Object.keys(known)]);
    const changed = [...places].filter((place) => known[place] !== before[place]);
    await Promise.all(changed.map((place) => holdTyped(`${name}/${place}`, known[place] ?? null)));
  }
  subscribe(() => {
    timer ??= setTimeout(write, KEEP_DELAY_MS);
  });
  saveBeforeLeaving({
    flush: async () => {
      if (timer !== undefined) await write();
    },
    hasFailed: () => false,
  });
  return { keptAs: name, write };
}
