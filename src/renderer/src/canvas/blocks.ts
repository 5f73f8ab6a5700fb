import type { CanvasFreeType } from "../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import type { PlacedNode, Point, Size } from "./geometry.ts";
import { GAP, placeFreeNode } from "./placement.ts";

// Cards that come at once stand in one block of rows, in their order.

interface Block extends Size {
  /** Where each card stands in it. */
  places: Point[];
}

function blockOf(types: readonly CanvasFreeType[]): Block {
  const columns = Math.ceil(Math.sqrt(types.length));
  const rows = Math.ceil(types.length / columns);
  const width = Math.max(...types.map((type) => NODE_WIDTH[type])) + GAP;
  const height = Math.max(...types.map((type) => NODE_HEIGHT[type])) + GAP;
  return {
    width: columns * width - GAP,
    height: rows * height - GAP,
    places: types.map((_, n) => ({
      x: (n % columns) * width,
      y: Math.floor(n / columns) * height,
    })),
  };
}

function placesFrom(corner: Point, { places }: Block): Point[] {
  return places.map(({ x, y }) => ({ x: corner.x + x, y: corner.y + y }));
}

/** Around this point, or where there is room near it. */
export function placeAround(
  middle: Point,
  types: readonly CanvasFreeType[],
  nodes: readonly PlacedNode[],
): Point[] {
  const block = blockOf(types);
  const { width, height } = block;
  const desired = { x: middle.x - width / 2, y: middle.y - height / 2 };
  return placesFrom(placeFreeNode({ nodes, width, height, desired }), block);
}

/** At the height of a card, and so in its episode: on the side where there is room nearer to it. */
export function placeBeside(
  card: PlacedNode,
  types: readonly CanvasFreeType[],
  nodes: readonly PlacedNode[],
): Point[] {
  const block = blockOf(types);
  const { x, y } = card;
  const end = x + NODE_WIDTH[card.type];
  const [top, bottom] = [y - GAP, y + block.height + GAP];
  const taken = nodes
    .filter((node) => node.y < bottom && node.y + NODE_HEIGHT[node.type] > top)
    .map((node): Stretch => [node.x, node.x + NODE_WIDTH[node.type]]);
  const right = firstFree(end + GAP, block.width, taken);
  const mirrored = taken.map(([from, to]): Stretch => [-to, -from]);
  const left = -firstFree(GAP - x, block.width, mirrored);
  const corner = right - end <= x - left ? right : left - block.width;
  return placesFrom({ x: Math.round(corner), y: Math.round(y) }, block);
}

type Stretch = [from: number, to: number];

function firstFree(start: number, length: number, taken: readonly Stretch[]): number {
  let free = start;
  for (const [from, to] of taken.toSorted(([a], [b]) => a - b)) {
    if (from < free + length + GAP && to + GAP > free) free = to + GAP;
  }
  return free;
}
