import { onTestFinished, vi } from "vitest";

const SHORTEST_LIMIT_MS = 5_000;

/** For the rest of the test every time limit of several seconds ends after `ms`. */
export function shortenLimits(ms: number): void {
  const really = globalThis.setTimeout;
  const shortened = (work: () => void, wait = 0, ...rest: []) =>
    really(work, wait >= SHORTEST_LIMIT_MS ? ms : wait, ...rest);
  const spy = vi.spyOn(globalThis, "setTimeout").mockImplementation(shortened as typeof setTimeout);
  onTestFinished(() => spy.mockRestore());
}
