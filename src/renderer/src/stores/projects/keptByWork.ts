import { create, type StoreApi, type UseBoundStore } from "zustand";
import { onProjectRemoved } from "./projects.ts";

type KeptByWork<V> = UseBoundStore<StoreApi<Record<string, V>>>;

/**
 * What a page keeps until the program ends. Each key is a work's id, or begins with it and a slash:
 * what lies under it goes with the work.
 */
export function keptByWork<V>(): KeptByWork<V> {
  const kept = create<Record<string, V>>(() => ({}));
  onProjectRemoved((projectId) => {
    const others = Object.entries(kept.getState()).filter(
      ([key]) => key !== projectId && !key.startsWith(`${projectId}/`),
    );
    kept.setState(Object.fromEntries(others), true);
  });
  return kept;
}

export function forgetKept<V>(kept: KeptByWork<V>, key: string): void {
  kept.setState(({ [key]: _, ...others }) => others, true);
}
