import { useEffect, useState } from "react";

const loaded = new Map<() => Promise<unknown>, unknown>();

/**
 * What a function outside the component fetches, for parts that few visits show; fetched once for all.
 * Not React's `lazy`: what suspends stays hidden for 300 ms, however fast it loads.
 */
export function useLoaded<T>(load: () => Promise<T>): T | undefined {
  const [, setLoaded] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  useEffect(() => {
    if (loaded.has(load)) return;
    load().then((part) => {
      loaded.set(load, part);
      setLoaded(true);
    }, setFailure);
  }, [load]);
  if (failure) throw failure;
  return loaded.get(load) as T | undefined;
}
