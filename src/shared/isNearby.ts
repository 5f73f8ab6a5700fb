/** Hosts of this machine or its network, as they are written: they rarely speak https or ask for a key. */
const NEARBY =
  /^(\[[^\]]*\]|[^.]*|.*\.(local|lan|internal|localhost)|(127|10)(\.\d+){3}|192\.168(\.\d+){2}|172\.(1[6-9]|2\d|3[01])(\.\d+){2})$/i;

export function isNearby(host: string): boolean {
  return host !== "" && NEARBY.test(host);
}
