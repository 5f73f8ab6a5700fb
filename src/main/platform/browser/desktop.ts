import { homedir } from "node:os";
import { fileURLToPath } from "node:url";
import { BRAND } from "../../../shared/brand.ts";
import type { Platform } from "../../base/platform.ts";
import { pickDirectory, pickSaveFile } from "../system/dialogs.ts";
import { openSystemBrowser } from "../system/external.ts";
import { openKeyring } from "../system/keyring.ts";
import { ensureUtf8Locale } from "../system/locale.ts";
import { startEngine } from "./engine.ts";
import { findBrowser } from "./findBrowser.ts";
import { prepareProfile } from "./profile.ts";
import { isOutside, type Ui } from "./requests.ts";
import { NO_DISPLAY, noBrowser, StartError } from "./startError.ts";
import { storedTheme } from "./storedTheme.ts";
import { showWindow } from "./window.ts";

/** Not https: there the engine blocks images and media that come from plain http addresses. */
const APP_ORIGIN = "http://inkwren.localhost";
/** The window opens here, where no server can answer, until the UI's requests are ours. */
const FIRST_ADDRESS = "https://inkwren.localhost/";

export interface Desktop {
  platform: Platform;
  /** Resolves when the window is gone, or never came. */
  windowClosed: Promise<void>;
  /** Ends the engine; the page's own storage is safe by then. */
  end(): Promise<void>;
}

/** The desktop around the core, with the installed browser as the window's engine. */
export async function openDesktop(userDataDir: string): Promise<Desktop> {
  const browser = findBrowser();
  if (!browser) throw new StartError(noBrowser());
  const { DISPLAY, WAYLAND_DISPLAY, INKWREN_DEV_SERVER } = process.env;
  if (process.platform === "linux") {
    if (!DISPLAY && !WAYLAND_DISPLAY) throw new StartError(NO_DISPLAY);
    ensureUtf8Locale(process.env);
  }

  const ui: Ui = INKWREN_DEV_SERVER
    ? { origin: new URL(INKWREN_DEV_SERVER).origin, folder: null }
    : { origin: APP_ORIGIN, folder: fileURLToPath(new URL("../ui", import.meta.url)) };
  const theme = storedTheme(userDataDir);
  const profile = prepareProfile(browser, userDataDir, theme);
  const outside = openSystemBrowser(browser);
  const engine = startEngine(browser, profile, FIRST_ADDRESS, theme, (address) => {
    if (isOutside(address, ui)) outside.openFromTab(address);
  });
  const window = engine.then((started) => showWindow(started, ui, theme, outside));
  // `openWindow` tells the core of a failure; until then nobody listens.
  window.catch(() => {});

  const windowClosed = engine
    .then(({ page }) => page)
    .then(({ closed }) => closed)
    .catch(() => {});

  const platform: Platform = {
    os: process.platform as Platform["os"],
    userDataDir,
    homeDir: homedir(),
    versions: { shell: BRAND.version, runtime: process.versions.node, engine: "" },
    systemFrame: true,
    encryption: openKeyring(),
    openExternal: outside.open,
    pickDirectory,
    pickSaveFile,
    async openWindow(host) {
      platform.versions.engine = (await engine).version;
      return (await window)(host);
    },
  };
  return { platform, windowClosed, end: async () => (await engine).end() };
}
