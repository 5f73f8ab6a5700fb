import { type ChildProcess, spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import { setTimeout as pause } from "node:timers/promises";
import type { Theme } from "../../../shared/types/settings.ts";
import { waitAtMost } from "../../base/waitAtMost.ts";
import { connectDevtools, type Devtools } from "./devtools.ts";
import { NO_DISPLAY, StartError } from "./startError.ts";

const EXIT_PATIENCE_MS = 3000;
const RELEASE_PATIENCE_MS = 5000;
const RELEASE_PAUSE_MS = 200;
const COMPLAINTS_KEPT = 2000;

const SWITCHES = [
  "--remote-debugging-pipe",
  "--window-size=1440,900",
  "--class=Inkwren",
  "--lang=zh-CN",
  "--no-first-run",
  "--no-default-browser-check",
  "--disable-background-mode",
  "--disable-background-networking",
  "--disable-breakpad",
  "--disable-client-side-phishing-detection",
  "--disable-component-update",
  "--disable-default-apps",
  "--disable-domain-reliability",
  "--disable-extensions",
  "--disable-search-engine-choice-screen",
  "--disable-sync",
  "--hide-crash-restore-bubble",
  "--metrics-recording-only",
  "--block-new-web-contents",
  // Otherwise the page of a minimised or covered window saves up to a minute late.
  "--disable-background-timer-throttling",
  "--disable-backgrounding-occluded-windows",
  // The engine keeps no secrets, and its own key store would ask the user for a password.
  "--password-store=basic",
  "--use-mock-keychain",
];

/** The sandbox refuses to run as root; the last two keep that from showing and from failing. */
const ROOT_SWITCHES = ["--no-sandbox", "--test-type", "--disable-dev-shm-usage"];

export interface Engine {
  devtools: Devtools;
  version: string;
  /** Ends the engine in order, or by force if it doesn't listen. */
  end(): Promise<void>;
}

/** Starts the installed browser as the engine of one window. */
export async function startEngine(
  browser: string,
  profile: string,
  address: string,
  theme: Theme,
): Promise<Engine> {
  const giveUpAt = Date.now() + RELEASE_PATIENCE_MS;
  for (;;) {
    const { child, devtools, exited, complaints } = launch(browser, profile, address, theme);
    const answer = await devtools.send("Browser.getVersion").catch(() => null);
    if (answer) {
      const version = answer.product.split("/").at(-1) ?? "";
      return { devtools, version, end: () => end(child, devtools, exited) };
    }
    await exited;
    const reason = complaints().trim();
    if (/missing x server|cannot open display|failed to connect to wayland/i.test(reason)) {
      throw new StartError(NO_DISPLAY);
    }
    // Most likely the engine of a run that was killed is still closing and has the profile.
    if (Date.now() > giveUpAt) {
      const detail = reason.split("\n").at(-1) ?? "";
      throw new StartError(
        `浏览器 ${browser} 没有正常启动，请用环境变量 INKWREN_BROWSER 指定另一个浏览器。${detail}`,
      );
    }
    await pause(RELEASE_PAUSE_MS);
  }
}

function launch(browser: string, profile: string, address: string, theme: Theme) {
  const isRoot = process.getuid?.() === 0;
  const child = spawn(
    browser,
    [
      ...SWITCHES,
      ...(isRoot ? ROOT_SWITCHES : []),
      `--user-data-dir=${profile}`,
      `--app=${address}`,
    ],
    {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      // A Ctrl+C in the terminal is for the core, which closes the window in order.
      detached: process.platform !== "win32",
      env: {
        GTK_THEME: theme === "dark" ? "Adwaita:dark" : "Adwaita",
        ...process.env,
        LANGUAGE: "zh_CN",
      },
    },
  );
  let complaints = "";
  child.stderr?.setEncoding("utf8").on("data", (text: string) => {
    complaints = (complaints + text).slice(-COMPLAINTS_KEPT);
  });
  const exited = new Promise<void>((resolve) => {
    child.once("close", () => resolve());
    child.once("error", (error) => {
      complaints = error.message;
      resolve();
    });
  });
  const devtools = connectDevtools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  return { child, devtools, exited, complaints: () => complaints };
}

async function end(child: ChildProcess, devtools: Devtools, exited: Promise<void>): Promise<void> {
  devtools.send("Browser.close");
  await waitAtMost(EXIT_PATIENCE_MS, exited);
  child.kill("SIGKILL");
}
