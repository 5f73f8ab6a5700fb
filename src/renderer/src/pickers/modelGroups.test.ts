import { expect, test } from "vitest";
import type { ModelInfo } from "../../../shared/types/catalog.ts";
import { CATALOG } from "../dev/fixtures.ts";
import { entryPrice, groupModels } from "./modelGroups.ts";

test("models stand under their capability, in the fixed order", () => {
  const groups = groupModels(CATALOG.models, ["video", "audio", "text"]);
  expect(groups.map(({ title, models }) => [title, models.length])).toEqual([
    ["文本生成", 3],
    ["视频", 1],
  ]);
});

test("a price of 0 is a price", () => {
  const price = (priceCny: number | null, priceUnit: ModelInfo["priceUnit"]) =>
    entryPrice({ priceCny, priceUnit } as ModelInfo);
  expect(price(0, "call")).toBe("¥0.00 / 次");
  expect(price(0.5, "token")).toBe("¥0.50 / 1M");
  expect(price(null, "unknown")).toBe(null);
});
