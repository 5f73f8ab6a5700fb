import type { StoreApi } from "zustand";
import { isSame } from "../../../../shared/isSame.ts";
import type { TypedValues } from "../../../../shared/types/typed.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { saveBeforeLeaving } from "../projects/leaving.ts";
import { eachLikeSample, likeSample } from "./likeSample.ts";
import { onTypedElsewhere, typedUnder, whenRead, writeTyped } from "./typedPlaces.ts";

/** Also in the middle of typing. */
export const WRITE_DELAY_MS = 500;

interface TypedSaver extends TextSaver {
  /** Settles when the disk has what the store holds now. */
  write(): Promise<void>;
}

/** Of a store with entries by name, any one; of another, what its fields hold that are null at first. */
type Sample<S> = string extends keyof S ? [entry: S[string & keyof S]] : [filled?: Partial<S>];

/**
 * What a store holds and nothing else does outlives the program, however that ends: the next start begins
 * with it. `unsaved` answers that part of the state, and first what was replaced: each entry is written on
 * its own, one after the other, when another value takes its place. The sample shows what the pages count
 * on: another version may have stored something else.
 */
export function saveTyped<S extends object>(
  name: string,
  { getState, getInitialState, setState, subscribe }: StoreApi<S>,
  unsaved: (state: S) => Partial<S>,
  ...[sample]: Sample<S>
): TypedSaver {
  let known: TypedValues = {};
  whenRead(() => {
    known = readable(typedUnder(name));
    if (Object.keys(known).length > 0) setState(known as Partial<S>);
  });

  // What was typed on another computer shows here too, unless something else was typed here since.
  onTypedElsewhere(() => {
    const now: TypedValues = { ...unsaved(getState()) };
    const before: TypedValues = { ...unsaved(getInitialState()), ...known };
    const taken = Object.entries(readable(typedUnder(name))).filter(
      ([place, value]) => now[place] === before[place] && !isSame(value, known[place]),
    );
    if (taken.length === 0) return;
    known = { ...known, ...Object.fromEntries(taken) };
    setState(Object.fromEntries(taken) as Partial<S>);
  });

  function readable(stored: TypedValues): TypedValues {
    const fields = getInitialState();
    if (Object.keys(fields).length === 0) return eachLikeSample<unknown>(sample, stored);
    const filled = new Map<string, unknown>(Object.entries({ ...fields, ...sample }));
    return Object.fromEntries(
      Object.entries(stored).map(([field, value]) => [field, likeSample(filled.get(field), value)]),
    );
  }

  let timer: ReturnType<typeof setTimeout> | undefined;
  async function write(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    const before = known;
    known = { ...unsaved(getState()) };
    const places = new Set([...Object.keys(known), ...Object.keys(before)]);
    const changed = [...places].filter((place) => known[place] !== before[place]);
    await Promise.all(changed.map((place) => writeTyped(`${name}/${place}`, known[place] ?? null)));
  }
  subscribe(() => {
    timer ??= setTimeout(write, WRITE_DELAY_MS);
  });
  saveBeforeLeaving({
    flush: async () => {
      if (timer !== undefined) await write();
    },
    hasFailed: () => false,
  });
  return { savedAs: name, write };
}
