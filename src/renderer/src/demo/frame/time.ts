import { tellWhenLeaving } from "../../../../bridge/leaving.ts";

const HOUR_MS = 3_600_000;
const loadedAt = Date.now();

/** Ends each wait that is under way. */
const waiting = new Set<() => void>();
let isLeaving = false;

/** As long as the core would take. */
export function wait(ms: number): Promise<void> {
  if (isLeaving) return Promise.resolve();
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      waiting.delete(end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    waiting.add(end);
  });
}

/** `least` milliseconds and a random part of up to `spread`. */
export function waitAbout(least: number, spread: number): Promise<void> {
  return wait(least + Math.random() * spread);
}

/** A page that goes has no time left: what waits is done at once. It may come back. */
export function finishWhenLeaving(): void {
  tellWhenLeaving();
  addEventListener("pagehide", () => {
    isLeaving = true;
    for (const end of waiting) end();
  });
  addEventListener("pageshow", () => {
    isLeaving = false;
  });
}

export function now(): string {
  return new Date().toISOString();
}

/** Counts back from the moment at which the page was loaded. */
export function hoursAgo(hours: number): string {
  return new Date(loadedAt - hours * HOUR_MS).toISOString();
}

export function daysAgo(days: number): string {
  return hoursAgo(24 * days);
}
