import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import type { PlacedNode } from "./geometry.ts";

export interface TakenRoom {
  add(card: PlacedNode): void;
  /** From its `y` down, the first height at which a card lies on none of those added. */
  freeHeight(card: PlacedNode, gap: number): number;
}

/** Higher than any card: each lies in one row or in two. */
const ROW = 256;

/** The room that cards take which no other card may cover. */
export function takenRoom(): TakenRoom {
  const rows = new Map<number, PlacedNode[]>();

  function cardUnder({ type, x, y }: PlacedNode): PlacedNode | undefined {
    const [right, bottom] = [x + NODE_WIDTH[type], y + NODE_HEIGHT[type]];
    const isUnder = (other: PlacedNode) =>
      other.x < right &&
      other.y < bottom &&
      other.x + NODE_WIDTH[other.type] > x &&
      other.y + NODE_HEIGHT[other.type] > y;
    return (
      rows.get(Math.floor(y / ROW))?.find(isUnder) ??
      rows.get(Math.floor(bottom / ROW))?.find(isUnder)
    );
  }

  return {
    add(card) {
      const first = Math.floor(card.y / ROW);
      const last = Math.floor((card.y + NODE_HEIGHT[card.type]) / ROW);
      for (let row = first; row <= last; row += 1) {
        const others = rows.get(row);
        if (others) others.push(card);
        else rows.set(row, [card]);
      }
    },
    freeHeight(card, gap) {
      let { y } = card;
      for (;;) {
        const other = cardUnder({ ...card, y });
        if (!other) return y;
        y = Math.ceil(other.y + NODE_HEIGHT[other.type] + gap);
      }
    },
  };
}
