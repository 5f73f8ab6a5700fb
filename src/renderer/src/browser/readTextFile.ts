/** The text of a file that a person picked, whatever system it comes from. */
export async function readTextFile(file: Blob): Promise<string> {
  return decodeText(new Uint8Array(await file.arrayBuffer()));
}

/** Chinese texts come in UTF-8, in UTF-16 with its mark, or in the encoding of older systems. */
function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const text = new TextDecoder("utf-8").decode(bytes);
    return isMostlySound(text) ? text : new TextDecoder("gb18030").decode(bytes);
  }
}

/** A file that was cut in the middle of a character is still in its encoding. */
function isMostlySound(text: string): boolean {
  const count = (characters: RegExp) => text.match(characters)?.length ?? 0;
  return count(/\p{Script=Han}/gu) > count(/\uFFFD/g);
}
