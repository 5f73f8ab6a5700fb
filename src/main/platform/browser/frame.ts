import { setTimeout as pause } from "node:timers/promises";
import type { AppWindow } from "../../base/platform.ts";
import type { Devtools } from "./devtools.ts";
import type { Page } from "./page.ts";

const MIN_WIDTH = 1080;
const MIN_HEIGHT = 700;
/** A window being dragged is left alone until the hand rests. */
const REST_MS = 300;
const CHANGE_PATIENCE_MS = 500;
const CHANGE_PAUSE_MS = 10;

/** The window's frame. Every change of its state is told, whoever made it. */
export async function watchFrame(
  devtools: Devtools,
  page: Page,
  onMaximizedChange: (maximized: boolean) => void,
): Promise<Pick<AppWindow, "minimize" | "toggleMaximize" | "isMaximized">> {
  const { windowId, bounds: first } = await devtools.send("Browser.getWindowForTarget", {
    targetId: page.id,
  });
  let state = first.windowState;
  // While the window fills the screen or is minimised, what it was before.
  let maximized = state === "maximized";
  let rest: NodeJS.Timeout | undefined;
  let wasWidened = false;

  async function readBounds() {
    const { bounds } = await devtools.send("Browser.getWindowBounds", { windowId });
    const now = bounds.windowState;
    if (now !== state && now !== "minimized") {
      state = now;
      if (now !== "fullscreen") maximized = now === "maximized";
      onMaximizedChange(maximized);
    }
    return bounds;
  }

  async function setState(wanted: "normal" | "maximized") {
    const giveUpAt = Date.now() + CHANGE_PATIENCE_MS;
    await devtools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: wanted } });
    while ((await readBounds()).windowState !== wanted && Date.now() < giveUpAt) {
      await pause(CHANGE_PAUSE_MS);
    }
  }

  /** The engine knows no smallest size. A desktop that insists on a smaller window gets its way. */
  async function keepMinimumSize() {
    const { windowState, width = 0, height = 0 } = await readBounds();
    const isSmall = windowState === "normal" && (width < MIN_WIDTH || height < MIN_HEIGHT);
    if (isSmall && !wasWidened) {
      const bounds = { width: Math.max(width, MIN_WIDTH), height: Math.max(height, MIN_HEIGHT) };
      devtools.send("Browser.setWindowBounds", { windowId, bounds });
    }
    wasWidened = isSmall;
  }

  page.on("Page.frameResized", () => {
    readBounds().catch(() => {});
    clearTimeout(rest);
    rest = setTimeout(() => keepMinimumSize().catch(() => {}), REST_MS);
  });

  return {
    async minimize() {
      await devtools.send("Browser.setWindowBounds", {
        windowId,
        bounds: { windowState: "minimized" },
      });
    },
    async toggleMaximize() {
      const wanted = maximized ? "normal" : "maximized";
      // From a full screen the engine only goes back to the normal window.
      if (state === "fullscreen") await setState("normal");
      await setState(wanted);
      return maximized;
    },
    isMaximized: async () => maximized,
  };
}
