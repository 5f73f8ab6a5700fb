/** What may be shown of a key. */
export function maskKey(key: string): string {
  return key.length <= 12 ? `${key.slice(0, 4)}***` : `${key.slice(0, 7)}***${key.slice(-4)}`;
}
