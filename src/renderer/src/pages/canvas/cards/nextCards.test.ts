import { expect, test } from "vitest";
import { NODE_TYPES } from "../../../../../shared/canvas/nodeTypes.ts";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { type CardsWanted, MOST_CARDS, nextCards } from "./nextCards.ts";

/** A row of texts, 300 pixels apart. */
const nodes: CanvasNode[] = Array.from({ length: 1000 }, (_, n) => ({
  id: `n${n}`,
  type: "text",
  refId: "",
  x: n * 300,
  y: 0,
}));
const filters = Object.fromEntries(
  NODE_TYPES.map((type) => [type, true]),
) as CardsWanted["filters"];

function next(changes: Partial<CardsWanted>) {
  const { ids, isComplete } = nextCards({
    nodes,
    filters,
    viewport: { x: 0, y: 0, zoom: 1 },
    stage: { width: 900, height: 600 },
    shown: new Set(),
    needed: [],
    isInUse: () => false,
    budget: 100,
    ...changes,
  });
  return { ids: [...ids], isComplete };
}

test("what is in view comes first, then what is near, a few in each frame", () => {
  expect(next({ budget: 2 })).toEqual({ ids: ["n0", "n1"], isComplete: false });
  expect(next({})).toEqual({ ids: ["n0", "n1", "n2", "n3"], isComplete: true });
});

test("a card goes when it is far away, unless it is needed or in use", () => {
  const viewport = { x: -30_000, y: 0, zoom: 1 };
  const shown = new Set(["n0", "n1", "n2", "n99"]);
  const { ids } = next({ viewport, shown, needed: ["n1"], isInUse: (id) => id === "n2" });
  expect(ids).toEqual(expect.arrayContaining(["n1", "n2", "n99", "n100"]));
  expect(ids).not.toContain("n0");
});

test("a hidden type has no cards, not even needed ones", () => {
  const hidden = { filters: { ...filters, text: false }, shown: new Set(["n0"]), needed: ["n1"] };
  expect(next(hidden).ids).toEqual([]);
});

test("with too many in view only the needed ones are elements", () => {
  const crowd = { viewport: { x: 0, y: 0, zoom: 0.1 }, stage: { width: 30_000, height: 600 } };
  expect(next({ ...crowd, needed: ["n5"] }).ids).toEqual(["n5"]);
  const all = new Set(nodes.slice(0, MOST_CARDS).map(({ id }) => id));
  expect(next({ ...crowd, shown: all, budget: 10 })).toMatchObject({ isComplete: false });
});
