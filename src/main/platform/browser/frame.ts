import { setTimeout as pause } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import type { AppWindow } from "../../base/platform.ts";
import type { Devtools } from "./devtools.ts";
import type { Page } from "./page.ts";

const MIN_WIDTH = 1080;
const MIN_HEIGHT = 700;
/** A window being dragged is left alone until the hand rests. */
const REST_MS = 300;
const CHANGE_PATIENCE_MS = 500;
const CHANGE_PAUSE_MS = 10;

interface Place {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** What the window's screen has beside the system's own bars. */
async function roomFor(page: Page): Promise<Place> {
  const ask = () =>
    page.send("Runtime.evaluate", {
      expression: `({ left: screen.availLeft, top: screen.availTop,
        width: screen.availWidth, height: screen.availHeight })`,
      returnByValue: true,
    });
  // A document that gives way to the next one takes the answer along.
  const { result } = await ask().catch(ask);
  return result.value;
}

/** The place nearest to the wanted one that lies within the room whole. */
function placeWithin(room: Place, wanted: Place): Place {
  const width = Math.min(wanted.width, room.width);
  const height = Math.min(wanted.height, room.height);
  const left = Math.max(room.left, Math.min(wanted.left, room.left + room.width - width));
  const top = Math.max(room.top, Math.min(wanted.top, room.top + room.height - height));
  return { left, top, width, height };
}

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

  /** The engine opens the window in one size on every screen. */
  async function fitScreen() {
    const { windowState, left = 0, top = 0, width = 0, height = 0 } = first;
    if (windowState !== "normal") return;
    const opened = { left, top, width, height };
    const bounds = placeWithin(await roomFor(page), opened);
    if (isDeepStrictEqual(bounds, opened)) return;
    await devtools.send("Browser.setWindowBounds", { windowId, bounds });
  }

  /** The engine knows no smallest size. A desktop that insists on a smaller window gets its way. */
  async function keepMinimumSize() {
    const { windowState, width = 0, height = 0 } = await readBounds();
    const room = await roomFor(page);
    const minWidth = Math.min(MIN_WIDTH, room.width);
    const minHeight = Math.min(MIN_HEIGHT, room.height);
    const isSmall = windowState === "normal" && (width < minWidth || height < minHeight);
    if (isSmall && !wasWidened) {
      const bounds = { width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
      devtools.send("Browser.setWindowBounds", { windowId, bounds });
    }
    wasWidened = isSmall;
  }

  fitScreen().catch(() => {});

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
