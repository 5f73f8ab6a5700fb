import { create } from "zustand";

/** What the creator has asked to see once is fetched wherever it stands, until the window closes. */
export const useAskedAddresses = create<{ asked: ReadonlySet<string> }>(() => ({
  asked: new Set(),
}));

export function askFor(address: string): void {
  useAskedAddresses.setState(({ asked }) => ({ asked: new Set(asked).add(address) }));
}

export function forgetAsked(address: string): void {
  useAskedAddresses.setState(({ asked }) => ({
    asked: new Set([...asked].filter((other) => other !== address)),
  }));
}
