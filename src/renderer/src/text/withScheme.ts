/** Hosts of this machine or its network, which rarely speak https. */
const NEARBY =
  /^(\[[^\]]*\]|[^.]*|.*\.(local|lan|internal|localhost)|(127|10)(\.\d+){3}|192\.168(\.\d+){2}|172\.(1[6-9]|2\d|3[01])(\.\d+){2})$/i;

/** An address as typed, trimmed; one that names no scheme gets the one that its host will speak. */
export function withScheme(typed: string): string {
  const address = typed.trim();
  if (!address || /^[a-z][a-z\d+.-]*:(?!\d)/i.test(address)) return address;
  const [host = ""] = /^(\[[^\]]*\]|[^:/?#]*)/.exec(address) ?? [];
  return `${NEARBY.test(host) ? "http" : "https"}://${address}`;
}
