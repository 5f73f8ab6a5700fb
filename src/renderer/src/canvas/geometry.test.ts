import { expect, test } from "vitest";
import type { CanvasNode, CanvasNodeType } from "../../../shared/types/canvas.ts";
import { computeBounds, edgeLabelPoint, edgePath, nodeScreenRect } from "./geometry.ts";
import { centredViewport, fittingViewport } from "./viewport.ts";

const node = (type: CanvasNodeType, x: number, y: number): CanvasNode => ({
  id: "",
  type,
  refId: "",
  x,
  y,
});

test("an edge leaves to the right and arrives from the left", () => {
  const [from, to] = [node("text", 0, 0), node("text", 400, 100)];
  expect(edgePath(from, to)).toBe("M 240 74 C 312 74, 328 174, 400 174");
  expect(edgeLabelPoint(from, to)).toEqual({ x: 320, y: 124 });
  expect(edgePath(node("chapter", 0, 0), node("scene", 364, 0))).toBe(
    "M 300 64 C 348 64, 316 56, 364 56",
  );
  expect(edgePath(to, node("text", -0.04, -74.26))).toBe(
    "M 640 174 C 928 174, -288.1 -0.3, 0 -0.3",
  );
});

test("the view fits all nodes or centres one", () => {
  const stage = { width: 1000, height: 700 };
  const corners = [node("text", -100, 50), node("text", 1660, 902)] as const;
  expect(computeBounds(corners)).toMatchObject({ width: 2000, height: 1000 });
  const [first] = corners;
  const fitted = fittingViewport(corners, stage, first);
  expect(fitted.zoom).toBeCloseTo(0.404);
  expect([fitted.x, fitted.y]).toEqual([expect.closeTo(136.4), expect.closeTo(127.8)]);
  expect(fittingViewport([first], stage, first).zoom).toBe(1.25);

  const centred = centredViewport(node("text", 100, 200), stage, 1.15);
  expect([centred.x, centred.y]).toEqual([expect.closeTo(247), expect.closeTo(34.9)]);
  expect(nodeScreenRect({ type: "text", x: 10, y: 0 }, 52, { x: 5, y: 0, zoom: 2 })).toEqual({
    x: 25,
    y: 0,
    width: 480,
    height: 104,
  });
});
