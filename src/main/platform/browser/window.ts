import { PAGE_LEAVES } from "../../../bridge/leaving.ts";
import type { Theme } from "../../../shared/types/settings.ts";
import type { AppWindow, WindowHost } from "../../base/platform.ts";
import type { SystemBrowser } from "../system/external.ts";
import { openBridge } from "./bridge.ts";
import { writeClipboard } from "./clipboard.ts";
import type { Engine } from "./engine.ts";
import { watchFrame } from "./frame.ts";
import { answerRequests, isOutside, type Ui } from "./requests.ts";

const GROUND: Record<Theme, { r: number; g: number; b: number; a: number }> = {
  dark: { r: 0x10, g: 0x0d, b: 0x1a, a: 1 },
  light: { r: 0xf6, g: 0xf3, b: 0xec, a: 1 },
};

/**
 * Shows the UI in the engine's window at once. What the page asks before the core is there to
 * answer waits for its host.
 */
export async function showWindow(
  { devtools, page: opening }: Engine,
  ui: Ui,
  theme: Theme,
  outside: SystemBrowser,
): Promise<(host: WindowHost) => Promise<AppWindow>> {
  const page = await opening;
  let setHost: (host: WindowHost) => void = () => {};
  const host = new Promise<WindowHost>((resolve) => {
    setHost = resolve;
  });
  const home = `${ui.origin}/`;

  page.send("Page.enable");
  // While a document is on its way the engine keeps back what it is told: nobody waits for the first
  // address to fail, and ours comes after the bridge.
  page.send("Page.stopLoading");
  page.send("Emulation.setDefaultBackgroundColorOverride", { color: GROUND[theme] });
  const bridge = openBridge(page, ui.origin, host);
  const goHome = () =>
    bridge.ready.then(() => page.send("Page.navigate", { url: home })).catch(() => {});
  answerRequests(page, ui, (address) => {
    // The page has no call that could hear of a failure.
    if (isOutside(address, ui)) outside.open(address).catch(() => {});
  });
  page.on("Page.frameNavigated", ({ frame }) => {
    if (frame.id !== page.id) return;
    const address = frame.unreachableUrl ?? frame.url;
    if (!address.startsWith(home)) void goHome();
    // Nothing lies behind the UI's first page.
    else page.send("Page.resetNavigationHistory");
  });
  page.on("Runtime.exceptionThrown", ({ exceptionDetails }) => {
    console.error("[ui]", exceptionDetails.exception?.description ?? exceptionDetails.text);
  });
  page.on("Inspector.targetCrashed", () => page.send("Page.reload"));
  void goHome();
  const frame = watchFrame(devtools, page, (maximized) =>
    host.then((core) => core.onMaximizedChange(maximized)),
  );
  // Fails only when the window closes at once, which the core hears as any other closing.
  frame.catch(() => {});

  return async (core) => {
    setHost(core);
    const closed = page.closed.then(bridge.lastCallsDone).then(() => core.onClosed());
    const close = async () => {
      page.send("Page.close");
      await closed;
    };
    return {
      minimize: async () => (await frame).minimize(),
      toggleMaximize: async () => (await frame).toggleMaximize(),
      isMaximized: async () => (await frame).isMaximized(),
      close,
      async closeUnasked() {
        const leave = () => page.send("Page.handleJavaScriptDialog", { accept: true });
        page.on("Page.javascriptDialogOpening", leave);
        // A question that stands already.
        leave();
        // The engine ends with its window, and drops what the page sent last if it wasn't read by then.
        // This answer comes after all of it.
        const expression = `dispatchEvent(new Event("${PAGE_LEAVES}"))`;
        const told = page.send("Runtime.evaluate", { expression }).catch(() => {});
        await Promise.race([told, page.closed]);
        await close();
      },
      writeClipboard: (text) => writeClipboard(page, text),
      push: (event, payload) => bridge.send({ event, payload }),
    };
  };
}
