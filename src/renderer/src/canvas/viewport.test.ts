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
const workOf = (height: number) => [node("chapter", 324, 0), node("shot", 1012, height - 172)];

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
  expect(isFitting(fittingViewport(nodes, STAGE), nodes)).toBe(true);
  expect(isFitting({ ...view, y: view.y + 30 }, nodes)).toBe(false);
});

test("a work too long to be fitted is shown from the selected card on, or from its beginning", () => {
  const nodes = workOf(9000);
  expect(fittingViewport(workOf(3900), STAGE).zoom).toBeCloseTo(0.103);
  expect(fittingViewport(nodes, STAGE)).toMatchObject({ y: 88, zoom: 0.25 });
  expect(fittingViewport(nodes, STAGE, nodes[1])).toMatchObject({ y: 88 - 8828 / 4, zoom: 0.25 });
});

test("when cards make room, the one in the middle of the stage stays under the eyes", () => {
  const [chapter, shot, note] = [...workOf(1000), node("text", 700, 300)] as [
    CanvasNode,
    CanvasNode,
    CanvasNode,
  ];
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
