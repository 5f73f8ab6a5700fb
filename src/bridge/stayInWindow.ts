/** What the engine does with these keys, beside Ctrl or ⌘, opens another window. */
const WINDOW_OPENING_KEYS = new Set(["h", "j", "n", "o", "p", "s", "t", "u"]);

/** Keeps the page in its place where a browser would open something else, and opens no window. */
export function stayInWindow(openExternal: (address: string) => void): void {
  const openOutside = (address: string) => {
    if (new URL(address, location.href).origin !== location.origin) openExternal(address);
  };
  window.open = (address = "") => {
    openOutside(String(address));
    return null;
  };

  const followOutside = (event: MouseEvent) => {
    // The right button only asks for the menu.
    if (event.button === 2) return;
    const link = (event.target as Element | null)?.closest?.("a[href]");
    if (!(link instanceof HTMLAnchorElement) || event.defaultPrevented) return;
    const wantsWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!wantsWindow && ["", "_self"].includes(link.target)) return;
    event.preventDefault();
    openOutside(link.href);
  };
  addEventListener("click", followOutside);
  addEventListener("auxclick", followOutside);

  // The core refuses every other page, but can't hear of addresses that the system opens.
  navigation.addEventListener("navigate", (event) => {
    const { protocol } = new URL(event.destination.url);
    const isDownload = event.downloadRequest !== null;
    if (!isDownload && !/^https?:$/.test(protocol)) event.preventDefault();
  });

  addEventListener("keydown", (event) => {
    const command = event.ctrlKey || event.metaKey;
    if (command && WINDOW_OPENING_KEYS.has(event.key.toLowerCase())) event.preventDefault();
  });

  // A file dropped beside the places that take one would be opened in place of the page.
  for (const type of ["dragover", "drop"] as const) {
    addEventListener(type, (event) => {
      const takesFiles = event.target instanceof HTMLInputElement && event.target.type === "file";
      if (event.defaultPrevented || takesFiles) return;
      if (!event.dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "none";
    });
  }
}
