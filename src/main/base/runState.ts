let run = 0;

/** Called when a core starts: what earlier runs in this process remembered is forgotten. */
export function beginRun(): void {
  run += 1;
}

/** Memory that lasts for one run of the core. */
export function runState<T extends object>(make: () => T): () => T {
  let madeIn = -1;
  let state: T;
  return () => {
    if (madeIn !== run) {
      madeIn = run;
      state = make();
    }
    return state;
  };
}
