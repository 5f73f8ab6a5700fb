import { expect, test, vi } from "vitest";
import type { ModelCatalog } from "../../../../shared/types/catalog.ts";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { useModels } from "./models.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const catalog = {
  models: [
    { name: "by token", priceUnit: "token", priceCny: 1.456 },
    { name: "by call", priceUnit: "call", priceCny: 0 },
    { name: "unpriced", priceUnit: "unknown", priceCny: null },
  ],
} as ModelCatalog;

test("the catalog is fetched once a run unless forced, and tells the prices", async () => {
  const { load } = useModels.getState();
  script({});
  await load();
  expect(useModels.getState()).toMatchObject({ catalog: null, loading: false });

  const answer = later<ModelCatalog>();
  script({ "models.catalog": () => answer.promise, "models.sync": () => catalog });
  const first = load();
  await load();
  answer.give(catalog);
  await first;
  await load();
  await load(true);
  expect(calls.map(([name]) => name)).toEqual(["models.catalog", "models.sync"]);

  const { priceLabel } = useModels.getState();
  expect(["by token", "by call", "unpriced", "unknown"].map(priceLabel)).toEqual([
    "¥1.46 / 1M tokens",
    "¥0.00 / 次",
    "以网关计费为准",
    "以网关计费为准",
  ]);
});
