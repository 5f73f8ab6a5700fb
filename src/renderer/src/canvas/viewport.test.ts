import { expect, test } from "vitest";
import type { CanvasNode, CanvasNodeType } from "../../../shared/types/canvas.ts";
import { firstViewport, fittingViewport, followNodes, isFitting } from "./viewport.ts";

const STAGE = { width: 1200, height: 576 };
const node = (type: CanvasNodeType, x: number, y: number): CanvasNode => ({
  id: `${type}${y}`,
  type,
  refId: "",
  x,
  y,
});
/** A chapter, and a shot so far below it that both together are so high. */
const workOf = (height: number) =>
  [node("chapter", 324, 0), node("shot", 1012, height - 172)] as const;

test.each([
  [400, 1, "all, at the size of its cards"],
  [800, 0.39, "all, by the names: the cards would be too small to read"],
  [1250, 0.32, "all"],
  [1700, 0.25, "the beginning, for all would be specks"],
])("the first look at a work %i pixels high is at %f: %s", (height, zoom) => {
  const nodes = workOf(height);
  const view = firstViewport(nodes, STAGE);
  expect(view.zoom).toBeCloseTo(zoom);
  const top = view.y + Math.min(...nodes.map(({ y }) => y)) * view.zoom;
  expect(top).toBeGreaterThanOrEqual(88 - 1e-9);
  const lower = firstViewport(nodes, { ...STAGE, height: STAGE.height + 120 }, 120);
  expect(lower).toEqual({ ...view, y: view.y + 120 });
  expect(isFitting(fittingViewport(nodes, STAGE, nodes[0]), nodes)).toBe(true);
  expect(isFitting({ ...view, y: view.y + 30 }, nodes)).toBe(false);
});

test("a work too long to be fitted is shown around a card, its columns in the middle", () => {
  const nodes = [
    ...workOf(90_000),
    node("scene", 688, 40_000),
    node("text", 9000, 60_000),
  ] as const;
  const [chapter, shot, scene, note] = nodes;
  const middleFor = (card: CanvasNode, stage = STAGE) => {
    const { x, y, zoom } = fittingViewport(nodes, stage, card);
    expect(zoom).toBe(0.25);
    return [(stage.width / 2 - x) / zoom, (stage.height / 2 - y) / zoom];
  };
  // The columns reach from 324 to 1292.
  expect(middleFor(scene)).toEqual([808, 40_056]);
  expect(middleFor(shot)).toEqual([808, 89_914]);
  expect(middleFor(note)).toEqual([808, 60_074]);
  expect(middleFor(scene, { width: 400, height: 576 })).toEqual([818, 40_056]);
  // No half of the stage stays empty above the first card.
  expect(fittingViewport(nodes, STAGE, chapter).y).toBe(88);
});

test("when cards make room, the one in the middle of the stage stays under the eyes", () => {
  const [chapter, shot] = workOf(1000);
  const note = node("text", 700, 300);
  const viewport = { x: 200, y: 100, zoom: 0.5 };
  const after = [
    { ...shot, y: 5000 },
    { ...chapter, x: 0 },
    { ...note, y: 700 },
  ];
  expect(followNodes(viewport, [chapter, shot, note], after, STAGE)).toEqual({
    x: 200,
    y: -100,
    zoom: 0.5,
  });
});
