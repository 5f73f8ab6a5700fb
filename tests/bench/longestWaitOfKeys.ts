import type { Page } from "puppeteer-core";

/** Types into what has the focus; the longest time from a key until the page has taken it. */
export async function longestWaitOfKeys(page: Page, pauseMs = 0): Promise<number> {
  const waits = await page.evaluateHandle(() => {
    const found = [0];
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries() as PerformanceEventTiming[]) {
        found.push(entry.processingEnd - entry.startTime);
      }
    }).observe({ type: "event", durationThreshold: 16 } as PerformanceObserverInit);
    return found;
  });
  for (let key = 0; key < 50; key += 1) {
    await page.keyboard.type("夜");
    if (pauseMs > 0) await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
  await new Promise((resolve) => setTimeout(resolve, 100));
  return waits.evaluate((found) => Math.max(...found));
}
