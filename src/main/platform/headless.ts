import type { AppWindow, Platform, SaveDialogOptions, WindowHost } from "../base/platform.ts";
import { encryptionWith } from "./system/keyring.ts";

export interface HeadlessOptions {
  userDataDir: string;
  /** Without a key the system has no string encryption. */
  encryptionKey?: Buffer;
}

export interface HeadlessPlatform extends Platform {
  openedAddresses: string[];
  copiedTexts: string[];
  dialogs: (SaveDialogOptions | { title: string })[];
  /** What the user picks in every dialog; null cancels. */
  pickedPath: string | null;
}

/** A desktop in memory: the core runs on it without a browser. */
export function headlessPlatform({
  userDataDir,
  encryptionKey,
}: HeadlessOptions): HeadlessPlatform {
  const headless: HeadlessPlatform = {
    os: process.platform as Platform["os"],
    userDataDir,
    // Nothing of whoever runs the core this way is touched.
    homeDir: userDataDir,
    versions: { shell: "headless", runtime: process.versions.node, engine: "none" },
    systemFrame: false,
    encryption: Promise.resolve(encryptionWith(encryptionKey ?? null)),
    openedAddresses: [],
    copiedTexts: [],
    dialogs: [],
    pickedPath: null,
    openExternal: async (url) => void headless.openedAddresses.push(url),
    async pickDirectory(title) {
      headless.dialogs.push({ title });
      return headless.pickedPath;
    },
    async pickSaveFile(options) {
      headless.dialogs.push(options);
      return headless.pickedPath;
    },
    openWindow: async (host) => windowInMemory(host, headless.copiedTexts),
  };
  return headless;
}

function windowInMemory(host: WindowHost, copiedTexts: string[]): AppWindow {
  let maximized = false;
  return {
    async minimize() {},
    async toggleMaximize() {
      maximized = !maximized;
      host.onMaximizedChange(maximized);
      return maximized;
    },
    isMaximized: async () => maximized,
    close: async () => host.onClosed(),
    closeUnasked: async () => host.onClosed(),
    writeClipboard: async (text) => void copiedTexts.push(text),
    push() {},
  };
}
