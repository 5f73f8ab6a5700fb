import { execFile } from "node:child_process";
import { waitAtMost } from "../../base/waitAtMost.ts";

const NOT_OPENED = "系统浏览器没有打开，请检查系统的默认浏览器设置。";
/** What starts the browser ends within moments when it fails, and may stay as long as the browser. */
const START_MS = 1500;
/** An address that comes back sooner was handed to us by the system, not followed by somebody. */
const RETURN_MS = 3000;

export interface SystemBrowser {
  /** Opens a web address in the user's browser; fails with a sentence when none starts. */
  open(address: string): Promise<void>;
  /**
   * Opens what appeared in a new tab of our own engine. macOS may take the engine for the user's
   * browser and hand it every address that we open. Nobody waits to hear of a failure.
   */
  openFromTab(address: string): void;
}

interface Ways {
  usual(address: string): Promise<void>;
  /** Starts the engine's application once more, with the user's own profile. */
  secondInstance(address: string): void;
}

export function systemBrowser(ways: Ways): SystemBrowser {
  const usual = new Map<string, number>();
  const second = new Map<string, number>();
  const isRecent = (opened: Map<string, number>, address: string) =>
    Date.now() - (opened.get(address) ?? 0) < RETURN_MS;

  async function openWeb(address: string) {
    const url = URL.canParse(address) ? new URL(address) : null;
    if (url?.protocol !== "http:" && url?.protocol !== "https:") return;
    usual.set(url.href, Date.now());
    await ways.usual(url.href);
  }

  return {
    open: openWeb,
    openFromTab(address) {
      if (isRecent(second, address)) return;
      if (!isRecent(usual, address)) {
        openWeb(address).catch(() => {});
        return;
      }
      second.set(address, Date.now());
      ways.secondInstance(address);
    },
  };
}

/** What macOS starts an application with beside the one that runs. */
export function secondInstanceArguments(engine: string, address: string): string[] {
  const [application = engine] = engine.split("/Contents/MacOS/");
  return ["-n", "-a", application, "--args", address];
}

async function startUsual(address: string): Promise<void> {
  const { default: open } = await import("open");
  const starter = await open(address).catch(() => {
    throw new Error(NOT_OPENED);
  });
  if (starter.exitCode === null) {
    await waitAtMost(START_MS, new Promise((resolve) => starter.once("exit", resolve)));
  }
  if (starter.exitCode) throw new Error(NOT_OPENED);
}

export function openSystemBrowser(engine: string): SystemBrowser {
  return systemBrowser({
    usual: startUsual,
    secondInstance(address) {
      if (process.platform !== "darwin") return;
      execFile("open", secondInstanceArguments(engine, address), () => {});
    },
  });
}
