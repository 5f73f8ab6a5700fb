import { runState } from "./runState.ts";

/** Where an outside service answers, without a final "/": one address for the life of the core.
 * Tests name a server of their own in the environment. */
export function serviceAddress(variable: string, standard: string): () => string {
  const state = runState(() => ({
    address: (process.env[variable]?.trim() || standard).replace(/\/+$/, ""),
  }));
  return () => state().address;
}
