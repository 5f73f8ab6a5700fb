import open from "open";

/** Opens a web address in the user's browser. Whether that worked isn't reported. */
export function openInSystemBrowser(address: string): void {
  const url = URL.canParse(address) ? new URL(address) : null;
  if (url?.protocol !== "http:" && url?.protocol !== "https:") return;
  open(url.href).catch(() => {});
}
