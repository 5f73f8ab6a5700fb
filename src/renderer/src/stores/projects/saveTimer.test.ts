import { expect, test, vi } from "vitest";
import { LONGEST_WAIT_MS, saveTimer } from "./saveTimer.ts";

test("typing without a pause is saved in time, also after the clock was set back", () => {
  vi.useFakeTimers();
  const save = vi.fn();
  const timer = saveTimer(save);
  timer.start(2000);
  vi.setSystemTime(Date.now() - 3_600_000);
  for (let typed = 0; typed <= LONGEST_WAIT_MS; typed += 500) {
    timer.start(2000);
    vi.advanceTimersByTime(500);
  }
  expect(save).toHaveBeenCalled();
  vi.useRealTimers();
});
