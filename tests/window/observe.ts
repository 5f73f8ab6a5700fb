import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import puppeteer, { type Browser } from "puppeteer-core";
import { findBrowser } from "../../src/main/platform/browser/findBrowser.ts";

const ANSWER_PATIENCE_MS = 30_000;
/** The program may have to build itself first, on a busy machine. */
const WINDOW_PATIENCE_MS = 120_000;

/** Makes a browser open a port of its own choice and write it into its profile. */
export const OBSERVED = "--remote-debugging-port=0";

const portFile = (profile: string) => join(profile, "DevToolsActivePort");

export function installedBrowser(): string {
  const browser = findBrowser();
  if (!browser) throw new Error("no browser is installed");
  return browser;
}

/** The installed browser behind a script that lets a test look in: the application has no such door. */
export function observedBrowser(folder: string): string {
  const script = join(folder, "browser");
  const text = `#!/bin/sh\nexec '${installedBrowser()}' ${OBSERVED} "$@"\n`;
  writeFileSync(script, text, { mode: 0o755 });
  return script;
}

/** To be called before the browser starts: an old port would be taken for the new one. */
export function forgetPort(profile: string): void {
  rmSync(portFile(profile), { force: true });
}

export function connect(profile: string, hasEnded: () => boolean): Promise<Browser> {
  return eventually(hasEnded, async () => {
    const [port, path] = readFileSync(portFile(profile), "utf8").split("\n");
    return puppeteer.connect({
      browserWSEndpoint: `ws://127.0.0.1:${port}${path}`,
      defaultViewport: null,
      protocolTimeout: ANSWER_PATIENCE_MS,
    });
  });
}

/** Tries again until there is an answer; gives up when what is awaited has ended, or never comes. */
export async function eventually<T>(
  hasEnded: () => boolean,
  attempt: () => Promise<T | undefined>,
): Promise<T> {
  const giveUpAt = Date.now() + WINDOW_PATIENCE_MS;
  while (!hasEnded() && Date.now() < giveUpAt) {
    const answer = await attempt().catch(() => undefined);
    if (answer !== undefined) return answer;
    await pause(10);
  }
  throw new Error("no window appeared");
}
