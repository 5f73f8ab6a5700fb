import { create, type StoreApi, type UseBoundStore } from "zustand";
import { onProjectRemoved } from "./projects.ts";

type ByWork<V> = UseBoundStore<StoreApi<Record<string, V>>>;

/**
 * A store with an entry for each work. Its key is the work's id, or begins with it and a slash: what lies
 * under it goes with the work.
 */
export function byWork<V>(): ByWork<V> {
  const store = create<Record<string, V>>(() => ({}));
  onProjectRemoved((projectId) => {
    const others = Object.entries(store.getState()).filter(
      ([key]) => key !== projectId && !key.startsWith(`${projectId}/`),
    );
    store.setState(Object.fromEntries(others), true);
  });
  return store;
}

export function forgetEntry<V>(store: ByWork<V>, key: string): void {
  store.setState(({ [key]: _, ...others }) => others, true);
}
