/*
 * Checks the mini map's scale and the way back from a click to the world.
 */
import { expect, test } from "vitest";
import { computeBounds } from "../../../canvas/geometry.ts";
import { mapScale, worldPointOnMap } from "./miniMapScale.ts";

test("a click on the map names the point of the world that is drawn there, or the nearest", () => {
  // Both ways give the same scale: 164 / 1640 and 96 / 960.
  const bounds = { minX: 0, minY: 0, maxX: 1640, maxY: 960, width: 1640, height: 960 };
  expect(mapScale(bounds).scale).toBeCloseTo(0.1);
  const { x, y } = worldPointOnMap({ x: 92, y: 58 }, bounds);
  expect([x, y]).toEqual([expect.closeTo(820), expect.closeTo(480)]);
  // Unclamped this would be (-100, 1060); the box limits it to its corner.
  expect(worldPointOnMap({ x: 0, y: 116 }, bounds)).toEqual({ x: 0, y: 960 });
});

test("a single card is enlarged until it fills the map one way", () => {
  const scale = mapScale(computeBounds([{ type: "chapter", x: 0, y: 0 }]));
  expect(scale).toEqual({ scale: 164 / 300, offsetX: 10, offsetY: 10 });
});
