import { runState } from "./runState.ts";

/** An address to which paths can be appended. */
export function normalizeBaseUrl(url: string): string {
  return url.replace(/\/+$/, "");
}

/** Where an outside service answers, without a final "/": one address for the life of the core.
 * Tests name a server of their own in the environment. */
export function serviceAddress(variable: string, standard: string): () => string {
  const state = runState(() => ({
    address: normalizeBaseUrl(process.env[variable]?.trim() || standard),
  }));
  return () => state().address;
}
