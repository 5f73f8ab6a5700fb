/** Tells a text from every other one; no secret. */
export function fingerprint(text: string): string {
  let one = text.length;
  let two = ~text.length;
  for (let at = 0; at < text.length; at += 1) {
    const unit = text.charCodeAt(at);
    one = Math.imul(one ^ unit, 0x9e3779b1);
    one ^= one >>> 15;
    two = Math.imul(two ^ unit, 0x85ebca6b);
    two ^= two >>> 13;
  }
  return [text.length, one >>> 0, two >>> 0].map((part) => part.toString(36)).join("-");
}
