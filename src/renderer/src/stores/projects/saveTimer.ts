/** However often the delay begins anew, nothing stays unsaved for longer. */
export const LONGEST_WAIT_MS = 10_000;

export interface SaveTimer {
  /** Something is unsaved. The new delay takes the place of the earlier one, longer or shorter. */
  start(delayMs: number): void;
  /** Nothing is unsaved any more, or it has been sent. */
  stop(): void;
}

export function saveTimer(save: () => void): SaveTimer {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let unsavedSince: number | null = null;
  return {
    start(delayMs) {
      unsavedSince ??= performance.now();
      clearTimeout(timer);
      timer = setTimeout(
        save,
        Math.min(delayMs, unsavedSince + LONGEST_WAIT_MS - performance.now()),
      );
    },
    stop() {
      clearTimeout(timer);
      unsavedSince = null;
    },
  };
}
