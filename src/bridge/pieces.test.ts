import { expect, test } from "vitest";
import { pieceJoiner, piecesOf } from "./pieces.ts";

test("a long message arrives whole, whatever its pieces would cut", () => {
  const join = pieceJoiner();
  for (const message of ["{}", `+${"𠮷".repeat(50_000)}`, "𠮷".repeat(50_000)]) {
    const pieces = [...piecesOf(message)];
    const arrived = pieces.map((piece) => Buffer.from(piece).toString());
    expect(arrived.map(join)).toEqual([...pieces.slice(1).map(() => null), message]);
  }
});
