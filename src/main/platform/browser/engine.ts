import { type ChildProcess, spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import { setTimeout as pause } from "node:timers/promises";
import type { Theme } from "../../../shared/types/settings.ts";
import { waitAtMost } from "../../base/waitAtMost.ts";
import { connectDevtools, type Devtools } from "./devtools.ts";
import { engineArguments } from "./engineSwitches.ts";
import { onlyPage, type Page } from "./page.ts";
import { NO_DISPLAY, STILL_OPEN, StartError } from "./startError.ts";

const EXIT_PATIENCE_MS = 3000;
/** A first start under a virus scanner is slow; a question of the engine's waits for ever. */
const ANSWER_PATIENCE_MS = 60_000;
const RELEASE_PATIENCE_MS = 5000;
const RELEASE_PAUSE_MS = 200;
const HANDOVER_PAUSE_MS = 2500;
const COMPLAINTS_LENGTH = 2000;

export interface Engine {
  devtools: Devtools;
  page: Promise<Page>;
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
  onAddressRefused: (address: string) => void,
): Promise<Engine> {
  const giveUpAt = Date.now() + RELEASE_PATIENCE_MS;
  let wasTakenOver = false;
  for (;;) {
    const { child, devtools, exited, complaints } = launch(browser, profile, address, theme);
    // While it starts, or when it hangs, an engine doesn't notice that the core is gone.
    const kill = () => child.kill("SIGKILL");
    process.once("exit", kill);
    const patience = setTimeout(kill, ANSWER_PATIENCE_MS);
    // Asked for together with the first answer, which comes when the window is there.
    const page = onlyPage(devtools, onAddressRefused);
    page.catch(() => {});
    const answer = await devtools.send("Browser.getVersion").catch(() => null);
    clearTimeout(patience);
    if (answer) {
      const version = answer.product.split("/").at(-1) ?? "";
      return { devtools, page, version, end: () => end(child, devtools, exited) };
    }
    const exitCode = await exited;
    process.off("exit", kill);
    const reason = complaints().trim();
    if (/missing x server|cannot open display|failed to connect to wayland/i.test(reason)) {
      throw new StartError(NO_DISPLAY);
    }
    if (exitCode === 0) {
      // Another engine has the profile and took the window over. It may be one that is closing,
      // but each attempt opens a window there.
      if (wasTakenOver) throw new StartError(STILL_OPEN);
      wasTakenOver = true;
      await pause(HANDOVER_PAUSE_MS);
      continue;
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
  const child = spawn(browser, engineArguments(process.platform, isRoot, profile, address), {
    stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
    // A Ctrl+C in the terminal is for the core, which closes the window in order.
    detached: process.platform !== "win32",
    env: {
      GTK_THEME: theme === "dark" ? "Adwaita:dark" : "Adwaita",
      ...process.env,
      LANGUAGE: "zh_CN",
    },
  });
  let complaints = "";
  child.stderr?.setEncoding("utf8").on("data", (text: string) => {
    complaints = (complaints + text).slice(-COMPLAINTS_LENGTH);
  });
  const exited = new Promise<number | null>((resolve) => {
    child.once("close", resolve);
    child.once("error", (error) => {
      complaints = error.message;
      resolve(null);
    });
  });
  const devtools = connectDevtools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  return { child, devtools, exited, complaints: () => complaints };
}

async function end(
  child: ChildProcess,
  devtools: Devtools,
  exited: Promise<unknown>,
): Promise<void> {
  devtools.send("Browser.close");
  await waitAtMost(EXIT_PATIENCE_MS, exited);
  child.kill("SIGKILL");
}
