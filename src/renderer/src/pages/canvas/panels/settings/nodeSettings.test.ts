import { expect, test } from "vitest";
import type { CanvasNodeParams, CanvasNodeType } from "../../../../../../shared/types/canvas.ts";
import { applySettingParam, settingsParamsOf } from "./nodeSettings.ts";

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
