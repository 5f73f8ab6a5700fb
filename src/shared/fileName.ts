/** Systems take 255. While a file arrives, the engine writes ".crdownload" behind its name, and " (1)"
 * into it where there is one already. */
const LONGEST_BYTES = 239;
/** Windows takes these for devices, whatever ending follows. */
const RESERVED = /^(?:con|prn|aux|nul|com[\d¹²³]|lpt[\d¹²³])\s*(?:\.|$)/i;

/** A text without the characters that one system or another refuses in names. */
export function nameCharacters(text: string): string {
  return text.replace(/[\\/:*?"<>|\p{Cc}]/gu, "_");
}

/** A file's or a folder's name that every system takes. */
export function portableName(name: string): string {
  const clean = nameCharacters(name);
  return RESERVED.test(clean) ? `_${clean}` : clean;
}

/** How a file that a creator saves is called: a long title is cut, its ending never. */
export function exportName(title: string, ending: string): string {
  const name = portableName(title + ending);
  const start = name.length - ending.length;
  return cutToBytes(name.slice(0, start), LONGEST_BYTES - bytesOf(ending)) + name.slice(start);
}

function cutToBytes(text: string, most: number): string {
  let length = 0;
  let bytes = 0;
  for (const character of text) {
    bytes += bytesOf(character);
    if (bytes > most) break;
    length += character.length;
  }
  return text.slice(0, length);
}

function bytesOf(text: string): number {
  return new TextEncoder().encode(text).length;
}
