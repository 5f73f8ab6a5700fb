// Read once, synchronously: title bar, fonts and shortcut texts must be right on the first frame.
const { platform, userAgent } = navigator;

export const isMac = /mac/i.test(platform) || userAgent.includes("Macintosh");

export const platformTag: "mac" | "win" | "linux" = isMac
  ? "mac"
  : userAgent.includes("Windows")
    ? "win"
    : "linux";

export function shortcutLabel(key: string): string {
  return isMac ? `⌘${key}` : `Ctrl+${key}`;
}

export const SAVE_SHORTCUT = shortcutLabel("S");
export const FIT_SHORTCUT = shortcutLabel("0");

/** Whether the platform's main modifier is held. On macOS Ctrl counts too. */
export function isAccelKey(event: { ctrlKey: boolean; metaKey: boolean }): boolean {
  return event.ctrlKey || (isMac && event.metaKey);
}
