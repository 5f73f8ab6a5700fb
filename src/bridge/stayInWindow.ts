/** What the engine does with these keys, beside Ctrl or ⌘, opens another window. */
const WINDOW_OPENING_KEYS = new Set(["h", "j", "n", "o", "t", "u"]);

/** Gestures that a browser answers with another page or window stay without that answer. */
export function stayInWindow(): void {
  addEventListener("keydown", (event) => {
    const command = event.ctrlKey || event.metaKey;
    if (command && WINDOW_OPENING_KEYS.has(event.key.toLowerCase())) event.preventDefault();
  });

  const openOutside = (event: MouseEvent) => {
    const wantsWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    const link = (event.target as Element | null)?.closest?.("a[href]");
    if (!wantsWindow || !(link instanceof HTMLAnchorElement) || event.defaultPrevented) return;
    event.preventDefault();
    window.open(link.href);
  };
  addEventListener("click", openOutside);
  addEventListener("auxclick", openOutside);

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
