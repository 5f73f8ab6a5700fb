import { expect, test } from "vitest";
import type { CanvasNode } from "../../../shared/types/canvas.ts";
import { placeFreeNode } from "./placement.ts";

const text = (x: number, y: number): CanvasNode => ({ id: "", type: "text", refId: "", x, y });
const card = { width: 240, height: 148 };

test.each<[string, CanvasNode[], { x: number; y: number }, { x: number; y: number }]>([
  ["where it is wanted, however far", [], { x: 700, y: 89_999.5 }, { x: 700, y: 90_000 }],
  ["up and to the left of a taken place", [text(0, 0)], { x: 0, y: 0 }, { x: -264, y: -172 }],
  ["12 pixels from another card", [text(252, 0)], { x: 0, y: 0 }, { x: 0, y: 0 }],
  ["not 11 pixels from another card", [text(251, 0)], { x: 0, y: 0 }, { x: -264, y: -172 }],
  [
    "to the left when the row above is taken",
    [text(0, 0), text(-264, -172), text(0, -172), text(264, -172)],
    { x: 0, y: 0 },
    { x: -264, y: 0 },
  ],
])("a new card stands %s", (_, nodes, desired, place) => {
  expect(placeFreeNode({ nodes, desired, ...card })).toEqual(place);
});

test("where all is taken it goes below everything", () => {
  const nodes = Array.from({ length: 61 * 61 }, (_, n) =>
    text(((n % 61) - 30) * 264, (Math.floor(n / 61) - 30) * 172),
  );
  expect(placeFreeNode({ nodes, desired: { x: 0, y: 0 }, ...card })).toEqual({ x: 0, y: 5356 });
});
