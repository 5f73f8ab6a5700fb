import { expect, test } from "vitest";
import type { CanvasNodeParams, CanvasNodeType } from "../../../shared/types/canvas.ts";
import { applySettingParam, settingsParamsOf } from "./nodeSettings.ts";
import { nodeSettingsWidth, placeNodeSettings } from "./settingsPanel.ts";

test.each<[CanvasNodeType, CanvasNodeParams, CanvasNodeParams]>([
  ["image", {}, { ratio: "1:1", resolution: "高清", count: 1 }],
  [
    "video",
    { ratio: "2:1", resolution: "4K", count: 2 },
    { ratio: "16:9", resolution: "1080P", duration: "5s", motion: "固定", count: 2 },
  ],
  [
    "text",
    { maxLength: "2048", temperature: 1, seed: 7 },
    { maxLength: 1024, temperature: 1, seed: 7 },
  ],
  ["chapter", {}, {}],
])("a %s node with %j takes valid values and the defaults", (type, params, effective) => {
  expect(settingsParamsOf({ type, data: { params } })).toEqual(effective);
  expect(settingsParamsOf({ type, data: {} })).toEqual(settingsParamsOf({ type }));
});

test("changing one parameter leaves the saved ones and the record alone", () => {
  const saved = { ratio: "1:1" };
  expect(applySettingParam(saved, "count", 2)).toEqual({ ratio: "1:1", count: 2 });
  expect(saved).toEqual({ ratio: "1:1" });
});

test("the panel keeps to the stage and to the side with more room", () => {
  const widths = [0, 300, 391, 392, 400, 423, 424, 1000].map(nodeSettingsWidth);
  expect(widths).toEqual([392, 280, 359, 360, 368, 391, 392, 392]);

  const place = (y: number, height = 800) =>
    placeNodeSettings({
      node: { type: "text", x: 100, y },
      nodeHeight: 148,
      viewport: { x: 0, y: 0, zoom: 1 },
      stage: { width: 1200, height },
    });
  expect(place(100)).toEqual({ left: 24, top: 260, width: 392, maxHeight: 532, above: false });
  expect(place(600)).toEqual({ left: 24, top: 266, width: 392, maxHeight: 314, above: true });
  // Too little room on both sides of the card: the far side of the stage.
  expect(place(200, 600)).toEqual({ left: 800, top: 8, width: 392, maxHeight: 584, above: false });
});
