import { expect, onTestFinished, test, vi } from "vitest";
import { secondInstanceArguments, systemBrowser } from "./external.ts";

test("an address that the system hands back to our engine goes round no further", () => {
  vi.useFakeTimers({ now: 1_000_000 });
  onTestFinished(() => void vi.useRealTimers());
  const usual = vi.fn(async () => {});
  const secondInstance = vi.fn();
  const browser = systemBrowser({ usual, secondInstance });
  const address = "https://example.com/";

  browser.open("https://example.com");
  browser.open("file:///etc/passwd");
  for (let round = 0; round < 5; round += 1) browser.openFromTab(address);
  expect(usual.mock.calls).toEqual([[address]]);
  expect(secondInstance.mock.calls).toEqual([[address]]);

  vi.advanceTimersByTime(4000);
  browser.openFromTab(address);
  expect(usual).toHaveBeenCalledTimes(2);
});

test("macOS starts the engine's application again, with the user's own profile", () => {
  const engine = "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome";
  expect(secondInstanceArguments(engine, "https://example.com/")).toEqual([
    "-n",
    "-a",
    "/Applications/Google Chrome.app",
    "--args",
    "https://example.com/",
  ]);
});
