import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Page } from "puppeteer-core";
import { BUILT_PROGRAM } from "../builtProgram.ts";
import type { App } from "../window/launch.ts";
import { connect, eventually, forgetPort, installedBrowser, OBSERVED } from "../window/observe.ts";
import { openScreen } from "../window/screen.ts";

/** When the page first showed something. */
function firstPaint(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => {
          const paint = list.getEntriesByName("first-contentful-paint")[0];
          if (paint) resolve(performance.timeOrigin + paint.startTime);
        }).observe({ type: "paint", buffered: true });
      }),
  );
}

export async function startOfApp(app: App): Promise<number> {
  await app.restart();
  return (await firstPaint(app.page)) - app.run.startedAt;
}

/** The same browser's own application window with the UI's first page, and nothing around it. */
export async function bareBrowser() {
  const screen = await openScreen();
  const profile = mkdtempSync(join(tmpdir(), "bare-browser-"));
  const page = pathToFileURL(join(BUILT_PROGRAM, "ui/index.html")).href;
  const args = [
    OBSERVED,
    `--user-data-dir=${profile}`,
    `--app=${page}`,
    "--window-size=1440,900",
    "--no-first-run",
    "--no-default-browser-check",
    ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
  ];
  return {
    async start(): Promise<number> {
      forgetPort(profile);
      const startedAt = Date.now();
      const child = spawn(installedBrowser(), args, { env: screen.env, stdio: "ignore" });
      const exited = once(child, "exit");
      const hasEnded = () => child.exitCode !== null;
      const browser = await connect(profile, hasEnded);
      const shown = await eventually(hasEnded, async () =>
        (await browser.pages()).find((candidate) => candidate.url() === page),
      );
      const paintedAt = await firstPaint(shown);
      await browser.close();
      await exited;
      return paintedAt - startedAt;
    },
    async remove() {
      screen.close();
      await rm(profile, { recursive: true, force: true, maxRetries: 20 });
    },
  };
}
