/*
 * Checks the overlay reducer as one running sequence, where each step starts from the state the
 * last one left, and the menu clamp as separate cases.
 */
import { expect, test } from "vitest";
import {
  type CanvasOverlayAction,
  clampCanvasMenu,
  EMPTY_CANVAS_OVERLAY,
  reduceCanvasOverlay,
} from "./overlay.ts";

const place = { x: 8, y: 8, maxHeight: 120 };

test("one thing at a time lies over the stage", () => {
  const steps: [CanvasOverlayAction, string][] = [
    [{ type: "open-node-menu", nodeId: "a", ...place }, "nodeMenu"],
    [{ type: "open-edge-menu", edgeId: "e", ...place }, "edgeMenu"],
    [{ type: "open-detail", nodeId: "a" }, "detailId"],
    [{ type: "node-click" }, "detailId"],
    [{ type: "open-stage-menu", worldX: 1, worldY: 2, ...place }, "stageMenu"],
    [{ type: "close-detail" }, "stageMenu"],
    [{ type: "close-menu" }, ""],
    [{ type: "open-detail", nodeId: "a" }, "detailId"],
    [{ type: "escape" }, ""],
  ];
  let overlay = EMPTY_CANVAS_OVERLAY;
  for (const [action, open] of steps) {
    overlay = reduceCanvasOverlay(overlay, action);
    // Joining the names of all open entries makes a second open one fail the step, too.
    const isOpen = Object.entries(overlay).filter(([, value]) => value !== null);
    expect(isOpen.map(([name]) => name).join(), action.type).toBe(open);
  }
  for (const type of ["close-menu", "close-detail", "blank-click", "node-click"] as const) {
    // Compares identity, not content: an action that changes nothing must hand back the same
    // object.
    expect(reduceCanvasOverlay(overlay, { type })).toBe(overlay);
  }
});

test.each([
  [
    { x: 700, y: 500 },
    { x: 556, y: 220, maxHeight: 372 },
  ],
  [
    { x: 3, y: 4 },
    { x: 8, y: 8, maxHeight: 584 },
  ],
  [
    { x: Number.NaN, y: 60 },
    { x: 8, y: 60, maxHeight: 532 },
  ],
  [{ x: 9, y: 9, stageWidth: 200, stageHeight: 100 }, place],
])("a menu wanted at %j stays on the stage", (wanted, shown) => {
  // First case: x is held to 800 - 236 - 8 = 556 and y to 600 - 372 - 8 = 220, which leaves 372 of
  // height. In the last, 84 would remain, so the minimum of 120 applies.
  const sizes = { menuWidth: 236, menuHeight: 372, stageWidth: 800, stageHeight: 600 };
  expect(clampCanvasMenu({ ...sizes, ...wanted })).toEqual(shown);
});
