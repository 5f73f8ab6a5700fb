/*
 * Checks how edges become lines, which line a pointer hits, and which lines are drawn when there
 * are too many. The nodes and the view are fixed, so the expected numbers follow from card sizes
 * and from the limits in linesInView. At the unmoved viewport, world and stage coordinates are
 * equal.
 */
import { expect, test } from "vitest";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { traceCurve } from "./curve.ts";
import { curveOf, type EdgeLine, edgeLines, lineAt, linesInView } from "./edgeLines.ts";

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
  // The chapter's right side is at 300 and the scene's left at 364; a bend of 48 puts the inner
  // points at 348 and 316.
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
  // At x 332 the short line is at y 60: 67 is 7 pixels away and within reach, 75 is 15 away.
  expect([at(332, 67), at(332, 75)]).toEqual(["e", undefined]);
  // The long line's middle is at y 200060, but it is so steep there that 28 pixels higher it is
  // still at about x 332.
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
  // Pieces are at most 2000 long, twice the view's longer side, and touch the view; uncut, the
  // line would start at -199936.
  expect(starts.every((y) => Math.abs(y) < 5000)).toBe(true);
});

const above: CanvasNode = { ...chapter, id: "above", y: -5000 };
/**
 * weak is given even when false: left undefined, it would make the line somebody's own, and those
 * aren't thinned out.
 */
const passingLines = (weak: boolean) =>
  Array.from({ length: 3000 }, (_, n) => ({ id: `p${n}`, from: "above", to: "f", weak }));
const idsOf = (lines: readonly EdgeLine[]) => lines.map(({ id }) => id);

test.each([
  { weak: false, atMost: 400 },
  { weak: true, atMost: 12 },
])("of too many lines only those that pass through are thinned out (weak: $weak)", (kind) => {
  const { weak, atMost } = kind;
  const arriving = Array.from({ length: 40 }, (_, n) => ({
    id: `a${n}`,
    from: "above",
    to: "s",
    weak,
  }));
  const all = edgeLines([...passingLines(weak), ...arriving], nodes(above, chapter, scene, far));
  const { lines, distinct } = linesInView(all, UNMOVED, VIEW);
  expect(idsOf(lines)).toEqual(
    expect.arrayContaining(idsOf(edgeLines(arriving, nodes(above, scene)))),
  );
  // Of 3000 plain lines each eighth stays, 375; of the weak each 256th, 12. The 40 arriving ones
  // come on top. Doubling the share stops at the first count that fits, hence more than half of
  // the limit.
  expect(lines.length).toBeGreaterThan(40 + atMost / 2 - 1);
  expect(lines.length).toBeLessThanOrEqual(40 + atMost);
  // Those can be pressed.
  expect(idsOf(distinct)).toEqual(expect.arrayContaining(["a0", "a39"]));
  // The same ones, wherever the view is.
  const moved = linesInView(all, { x: 3, y: -9, zoom: 1 }, VIEW);
  // The share goes by a line's place among all lines, not by its position in the view.
  expect(moved.lines).toEqual(expect.arrayContaining([...lines]));
  // The selected card keeps all of its lines.
  expect(linesInView(all, UNMOVED, VIEW, "above").lines).toHaveLength(3040);
});

test("what somebody drew can be told apart however much surrounds it", () => {
  const tree = Array.from({ length: 300 }, (_, n) => ({ ...link, id: `t${n}`, weak: false }));
  const own = { ...link, id: "own", from: "above", to: "f" };
  const all = edgeLines([...tree, own], nodes(above, chapter, scene, far));
  // All 301 lines exceed the limit of 250, and so do the ending ones, since the tree's lines
  // arrive in the view; only the own line is left.
  expect(idsOf(linesInView(all, UNMOVED, VIEW).distinct)).toEqual(["own"]);
  // Exactly 250 still fits, so every line counts as distinct.
  expect(linesInView(all.slice(0, 250), UNMOVED, VIEW).distinct).toHaveLength(250);
});
