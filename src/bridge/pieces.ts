/** The engine handles one huge message slowly, and every stage waits for the one before. */
const PIECE_LENGTH = 32_000;

/** Before each piece. */
const MORE_FOLLOWS = "+";
const LAST = ".";

export function* piecesOf(message: string): Generator<string> {
  for (let start = 0, end: number; start < message.length; start = end) {
    end = start + PIECE_LENGTH;
    // Half a character wouldn't survive the way.
    if (isHighSurrogate(message.charCodeAt(end - 1))) end += 1;
    yield (end < message.length ? MORE_FOLLOWS : LAST) + message.slice(start, end);
  }
}

/** Takes one piece after the other, and answers the message with its last one. */
export function pieceJoiner(): (piece: string) => string | null {
  let unfinished = "";
  return (piece) => {
    const message = unfinished + piece.slice(1);
    const isLast = piece.startsWith(LAST);
    unfinished = isLast ? "" : message;
    return isLast ? message : null;
  };
}

function isHighSurrogate(code: number): boolean {
  return code >= 0xd800 && code < 0xdc00;
}
