/** Simplified, then traditional where that differs. */
const EVERYDAY =
  /[，。、：“”的一是不了在人有我他这這中大来來上个個国國到说說们們为為子和你地出道也时時年得就那要下以生会會自着著去之过過家学學对對可她里裡后後小么麼心多天而能好都然没沒日于於起還还发發成事只作当當想看文无無开開手十用主行方又如前所本见見经經头頭面公同三已老从從动動两兩长長]/g;

/** Chinese texts come in UTF-8, in UTF-16 with its mark, or in the encodings of older systems. */
export function decodeText(bytes: Uint8Array): string {
  const read = (encoding: string) => new TextDecoder(encoding).decode(bytes);
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return read("utf-16le");
  if (first === 0xfe && second === 0xff) return read("utf-16be");
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    const text = read("utf-8");
    if (isMostlySound(text)) return text;
    const [mainland, taiwanese] = [read("gb18030"), read("big5")];
    return count(taiwanese, EVERYDAY) > count(mainland, EVERYDAY) ? taiwanese : mainland;
  }
}

/** A file that was cut in the middle of a character is still in its encoding. */
function isMostlySound(text: string): boolean {
  return count(text, /\p{Script=Han}/gu) > count(text, /\uFFFD/g);
}

function count(text: string, characters: RegExp): number {
  return text.match(characters)?.length ?? 0;
}
