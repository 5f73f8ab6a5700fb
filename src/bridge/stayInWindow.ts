import { isEngineKey } from "./engineKeys.ts";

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

  // The core refuses other documents too, but only after the page was told that it is going, and
  // it can't hear of addresses that the system opens.
  navigation.addEventListener("navigate", (event) => {
    const { url, sameDocument } = event.destination;
    if (sameDocument || event.downloadRequest !== null) return;
    const { origin, pathname } = new URL(url);
    if (origin === location.origin && pathname === "/") return;
    event.preventDefault();
    openOutside(url);
  });

  const isMac = navigator.platform.startsWith("Mac");
  addEventListener("keydown", (event) => {
    if (isEngineKey(event, isMac)) event.preventDefault();
  });

  // Where nothing can be copied, changed or followed, the engine's menu would only reload the page.
  addEventListener("contextmenu", (event) => {
    const { target } = event;
    const isText = target instanceof HTMLElement && target.isContentEditable;
    const isUsable =
      target instanceof Element && target.closest("input, textarea, a[href], img, video");
    if (!isText && !isUsable && getSelection()?.isCollapsed !== false) event.preventDefault();
  });

  // A file dropped beside the places that take one would be opened in place of the page. The editor
  // would put its bytes into the text, so it mustn't hear of it first.
  const refuseFile = (event: DragEvent) => {
    const takesFiles = event.target instanceof HTMLInputElement && event.target.type === "file";
    if (takesFiles || !event.dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "none";
  };
  addEventListener("dragover", refuseFile, { capture: true });
  addEventListener("drop", refuseFile, { capture: true });
}
