import { expect, test } from "vitest";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { traceCurve } from "./curve.ts";
import { curveOf, edgeLines, lineAt, linesInView } from "./edgeLines.ts";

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

test("too many lines that only pass through are thinned out, those that end here stay", () => {
  const passing = Array.from({ length: 3000 }, (_, n) => ({ ...link, id: `p${n}`, to: "f" }));
  const above = { ...chapter, id: "above", y: -5000 };
  const edges = [...passing.map((edge) => ({ ...edge, from: "above" })), link];
  const lines = linesInView(edgeLines(edges, nodes(above, chapter, scene, far)), UNMOVED, VIEW);
  expect(lines.length).toBeGreaterThan(200);
  expect(lines.length).toBeLessThan(402);
  expect(lines).toContainEqual(expect.objectContaining({ id: "e" }));
});
