import { isNearby } from "../../../shared/isNearby.ts";

/** An address as typed, trimmed; one that names no scheme gets the one that its host will speak. */
export function withScheme(typed: string): string {
  const address = typed.trim();
  if (!address || /^[a-z][a-z\d+.-]*:(?!\d)/i.test(address)) return address;
  const [host = ""] = /^(\[[^\]]*\]|[^:/?#]*)/.exec(address) ?? [];
  return `${isNearby(host) ? "http" : "https"}://${address}`;
}
