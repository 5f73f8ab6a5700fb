import { BRAND } from "../../../shared/brand.ts";
import { platform } from "../../base/currentPlatform.ts";
import { handle, invokeHandler } from "../../base/handlers.ts";
import { lookAgain } from "../../base/lookAgain.ts";
import { takeNotices } from "../../base/notices.ts";
import type { AppWindow } from "../../base/platform.ts";
import { onPush, pushToRenderer } from "../../base/push.ts";
import { runState } from "../../base/runState.ts";
import { keepsSecrets } from "../../base/secrets.ts";
import { isAnythingUnwritten } from "../../base/storeNotices.ts";

const state = runState(() => ({ mainWindow: null as AppWindow | null }));

export function getMainWindow(): AppWindow | null {
  return state().mainWindow;
}

/** Opens the one window of the application; it hears every push until it closes. */
export async function createWindow(onClosed: () => void): Promise<void> {
  const memory = state();
  let isOpen = true;
  let stopPushes = () => {};
  const window = await platform().openWindow({
    invoke: invokeHandler,
    onMaximizedChange: (maximized) => pushToRenderer("windowMaximized", maximized),
    onClosed() {
      isOpen = false;
      stopPushes();
      memory.mainWindow = null;
      onClosed();
    },
  });
  if (!isOpen) return;
  memory.mainWindow = window;
  stopPushes = onPush((event, payload) => window.push(event, payload));
}

/** Opens a web address in the system browser; any other address is ignored. */
async function openExternal(url: unknown): Promise<void> {
  if (typeof url === "string" && /^https?:\/\//.test(url)) await platform().openExternal(url);
}

export function registerAppIpc(): void {
  handle("app", {
    info: async () => ({
      version: BRAND.version,
      shellVersion: platform().versions.shell,
      runtimeVersion: platform().versions.runtime,
      engineVersion: platform().versions.engine,
      userDataDir: platform().userDataDir,
      skillsDir: "",
      platform: platform().os,
      systemFrame: platform().systemFrame,
      keepsSecrets: await keepsSecrets(),
    }),
    openExternal,
    notices: takeNotices,
    isUnwritten: isAnythingUnwritten,
    lookAgain,
    pickDirectory: () => platform().pickDirectory("选择目录"),
  });
}

export function registerWindowIpc(): void {
  handle("window", {
    minimize: () => getMainWindow()?.minimize(),
    toggleMaximize: () => getMainWindow()?.toggleMaximize() ?? false,
    // Not awaited: the closing window waits for the answers to its calls.
    close: () => void getMainWindow()?.close(),
    isMaximized: () => getMainWindow()?.isMaximized() ?? false,
  });
}
