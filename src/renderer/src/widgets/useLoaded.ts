import { useEffect, useReducer, useState } from "react";

const loaded = new Map<() => Promise<unknown>, unknown>();

/** Fetches once for all; before the first draw, for what is to be there with it. */
export async function loadOnce<T>(load: () => Promise<T>): Promise<void> {
  if (!loaded.has(load)) loaded.set(load, await load());
}

/**
 * What a function outside the component fetches, for parts that few visits show.
 * Not React's `lazy`: what suspends stays hidden for 300 ms, however fast it loads.
 */
export function useLoaded<T>(load: () => Promise<T>): T | undefined {
  const [, redraw] = useReducer((draws: number) => draws + 1, 0);
  const [failure, setFailure] = useState<unknown>();
  const isMissing = !loaded.has(load);
  useEffect(() => {
    if (isMissing) loadOnce(load).then(redraw, setFailure);
  }, [load, isMissing]);
  if (failure) throw failure;
  return loaded.get(load) as T | undefined;
}
