/*
 * Watches the page's frames while work goes on outside it, keeping the record in the page under a
 * handle until it is read.
 */
import type { App } from "../window/launch.ts";

/** The longest frame from the beginning of the work until it is over. */
export async function longestFrame({ page }: App, work: () => Promise<unknown>): Promise<number> {
  const measured = await page.evaluateHandle(() => {
    // `last` starts at the present moment, so the wait for the first frame counts too.
    const frames = { longest: 0, last: performance.now(), isOver: false };
    requestAnimationFrame(function next() {
      const now = performance.now();
      frames.longest = Math.max(frames.longest, now - frames.last);
      frames.last = now;
      if (!frames.isOver) requestAnimationFrame(next);
    });
    return frames;
  });
  await work();
  return measured.evaluate((frames) => {
    frames.isOver = true;
    return frames.longest;
  });
}
