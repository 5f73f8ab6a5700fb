import { expect, test } from "vitest";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { traceCurve } from "./curve.ts";
import { curveOf, distinctLines, edgeLines, lineAt, linesInView } from "./edgeLines.ts";

const VIEW = { width: 1000, height: 600 };
const UNMOVED = { x: 0, y: 0, zoom: 1 };

function nodes(...all: CanvasNode[]): Map<string, CanvasNode> {
  return new Map(all.map((node) => [node.id, node]));
}

const chapter: CanvasNode = { id: "c", type: "chapter", refId: "", x: 0, y: 0 };
const scene: CanvasNode = { id: "s", type: "scene", refId: "", x: 364, y: 0 };
const far: CanvasNode = { id: "f", type: "scene", refId: "", x: 364, y: 400_000 };
const link = { id: "e", from: "c", to: "s" };

test("an edge runs from the middle of one card's side to the other's; hidden ends have none", () => {
  const [line] = edgeLines([link, { id: "x", from: "c", to: "hidden" }], nodes(chapter, scene));
  expect(line && curveOf(line, UNMOVED)).toEqual([300, 64, 348, 64, 316, 56, 364, 56]);
});

test.each([
  { edge: { ...link, weak: true, label: "从不显示" }, kind: "weak", label: "" },
  { edge: { ...link, label: " 引用 " }, kind: "link", label: "引用" },
  { edge: { ...link, label: "  " }, kind: "plain", label: "" },
])("the look of $edge is $kind", ({ edge, ...look }) => {
  expect(edgeLines([edge], nodes(chapter, scene))).toMatchObject([look]);
});

test("a line is pressed within eight pixels of it, however long it is", () => {
  const lines = edgeLines([link, { ...link, id: "long", to: "f" }], nodes(chapter, scene, far));
  const at = (x: number, y: number) => lineAt(lines, { x, y }, UNMOVED)?.id;
  expect([at(332, 67), at(332, 75)]).toEqual(["e", undefined]);
  const middle = { x: 332, y: 200_032 };
  expect(lineAt(lines, middle, UNMOVED)?.id).toBe("long");
});

test("of a long line only what is near the view is drawn", () => {
  const [line] = edgeLines([{ ...link, to: "f" }], nodes(chapter, far));
  const starts: number[] = [];
  const path = {
    moveTo: (_: number, y: number) => starts.push(y),
    lineTo() {},
    bezierCurveTo() {},
  };
  if (line) traceCurve(path, curveOf(line, { x: 0, y: -200_000, zoom: 1 }), VIEW);
  expect(starts.length).toBeGreaterThan(0);
  expect(starts.every((y) => Math.abs(y) < 5000)).toBe(true);
});

test("what somebody drew is there however much surrounds it", () => {
  const tree = Array.from({ length: 300 }, (_, n) => ({ ...link, id: `t${n}`, weak: false }));
  const own = { ...link, id: "own", from: "above", to: "f" };
  const lines = edgeLines(
    [...tree, own],
    nodes({ ...chapter, id: "above", y: -5000 }, chapter, scene, far),
  );
  const shown = linesInView(lines, UNMOVED, VIEW);
  expect(distinctLines(shown).map(({ id }) => id)).toEqual(["own"]);
  expect(distinctLines(shown.slice(0, 250))).toHaveLength(250);
});

test.each([
  { weak: false, atMost: 400 },
  { weak: true, atMost: 12 },
])("too many lines that only pass through are thinned out (weak: $weak)", ({ weak, atMost }) => {
  const passing = Array.from({ length: 3000 }, (_, n) => ({
    id: `p${n}`,
    from: "above",
    to: "f",
    weak,
  }));
  const above = { ...chapter, id: "above", y: -5000 };
  const all = edgeLines([...passing, link], nodes(above, chapter, scene, far));
  const drawn = linesInView(all, UNMOVED, VIEW);
  expect(drawn).toContainEqual(expect.objectContaining({ id: "e" }));
  expect(drawn.length).toBeGreaterThan(atMost / 2);
  expect(drawn.length).toBeLessThanOrEqual(atMost + 1);
  // The same ones, wherever the view is.
  expect(linesInView(all, { x: 3, y: -9, zoom: 1 }, VIEW)).toEqual(expect.arrayContaining(drawn));
});
