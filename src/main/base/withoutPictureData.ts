const START = "](data:image/";

/**
 * Reads a reply piece by piece and passes it on without its pictures' data, millions of characters that
 * would be drawn as text. Their captions stay.
 */
export function withoutPictureData(): (piece: string) => string {
  let waiting = "";
  let isInData = false;

  return (piece) => {
    let rest = waiting + piece;
    let passedOn = "";
    waiting = "";
    for (;;) {
      if (isInData) {
        const end = rest.indexOf(")");
        if (end < 0) return passedOn;
        rest = rest.slice(end + 1);
        isInData = false;
      }
      const start = rest.indexOf(START);
      if (start < 0) break;
      passedOn += `${rest.slice(0, start)}]()`;
      rest = rest.slice(start + START.length);
      isInData = true;
    }
    // The data may begin in the next piece.
    let length = Math.min(START.length - 1, rest.length);
    while (!START.startsWith(rest.slice(rest.length - length))) length -= 1;
    waiting = rest.slice(rest.length - length);
    return passedOn + rest.slice(0, rest.length - length);
  };
}
