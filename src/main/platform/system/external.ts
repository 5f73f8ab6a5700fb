import { execFile } from "node:child_process";
import open from "open";

/** An address that comes back sooner was handed to us by the system, not followed by somebody. */
const RETURN_MS = 3000;

export interface SystemBrowser {
  /** Opens a web address in the user's browser. Whether that worked isn't reported. */
  open(address: string): void;
  /**
   * Opens what appeared in a new tab of our own engine. macOS may take the engine for the user's
   * browser and hand it every address that we open.
   */
  openFromTab(address: string): void;
}

interface Ways {
  usual(address: string): void;
  /** Starts the engine's application once more, with the user's own profile. */
  secondInstance(address: string): void;
}

export function systemBrowser(ways: Ways): SystemBrowser {
  const usual = new Map<string, number>();
  const second = new Map<string, number>();
  const isRecent = (opened: Map<string, number>, address: string) =>
    Date.now() - (opened.get(address) ?? 0) < RETURN_MS;

  function openWeb(address: string) {
    const url = URL.canParse(address) ? new URL(address) : null;
    if (url?.protocol !== "http:" && url?.protocol !== "https:") return;
    usual.set(url.href, Date.now());
    ways.usual(url.href);
  }

  return {
    open: openWeb,
    openFromTab(address) {
      if (isRecent(second, address)) return;
      if (!isRecent(usual, address)) return openWeb(address);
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

export function openSystemBrowser(engine: string): SystemBrowser {
  return systemBrowser({
    usual: (address) => void open(address).catch(() => {}),
    secondInstance(address) {
      if (process.platform !== "darwin") return;
      execFile("open", secondInstanceArguments(engine, address), () => {});
    },
  });
}
