import { expect, test } from "vitest";
import { modelInUse } from "../../../shared/channels.ts";
import type { ModelInfo } from "../../../shared/types/catalog.ts";
import type { AppSettings } from "../../../shared/types/settings.ts";
import { CATALOG } from "../dev/fixtures.ts";
import { entryPrice, groupModels, ownModelsChannel, stillOffered } from "./modelGroups.ts";

test("models stand under their capability, in the fixed order", () => {
  const titles = (own?: { label: string; models: string[] }) =>
    groupModels(CATALOG, ["video", "audio", "text"], own).map(({ title, models }) => [
      title,
      models.length,
    ]);
  expect(titles()).toEqual([
    ["文本生成", 3],
    ["视频", 1],
  ]);
  expect(titles({ label: "书房中转", models: ["qwen3"] })).toEqual([
    ["书房中转", 1],
    ["视频", 1],
  ]);
});

const channel = (id: string, apiKey = "key") => ({
  ...{ id, label: id, baseUrl: "", apiKey, models: ["m"], enabled: true, isCustom: false },
});
const withoutText = { ...CATALOG, models: [] };

test.each([
  { case: "the active channel", active: "own", catalog: null, expected: "own" },
  { case: "the gateway's catalog", active: "emberquill", catalog: CATALOG, expected: undefined },
  { case: "what may still load", active: "emberquill", catalog: null, expected: undefined },
  {
    case: "the gateway's own list",
    ...{ active: "emberquill", catalog: withoutText, expected: "emberquill" },
  },
  {
    case: "the channel that answers in place of a keyless one",
    ...{ active: "keyless", catalog: CATALOG, expected: "own" },
  },
])("text models come from $case", ({ active, catalog, expected }) => {
  const providers = [channel("keyless", ""), channel("own"), channel("emberquill")];
  const settings = { providers, activeProviderId: active } as AppSettings;
  expect(ownModelsChannel(settings, catalog)?.id).toBe(expected);
});

test.each([
  ["own", "large", "large"],
  ["keyless", "foreign", "m"],
  [null, null, "m"],
])("with %s active and %s chosen the model in use is %s", (activeProviderId, activeModel, used) => {
  const providers = [channel("keyless", ""), channel("own")];
  const settings = { providers, activeProviderId, activeModel } as AppSettings;
  expect(modelInUse(settings)).toBe(used);
});

test.each([
  ["its own", "own", CATALOG, "m", "m"],
  ["the gateway's", "own", CATALOG, "lantern-mini", undefined],
  ["the gateway's", "emberquill", CATALOG, "lantern-mini", "lantern-mini"],
  ["another channel's", "emberquill", CATALOG, "m", undefined],
  ["any", "emberquill", withoutText, "x", "x"],
])("%s model chosen before, with %s in use", (_, activeProviderId, catalog, chosen, expected) => {
  const providers = [channel("own"), channel("emberquill")];
  const settings = { providers, activeProviderId } as AppSettings;
  expect(stillOffered(chosen, settings, catalog)).toBe(expected);
});

test("a price of 0 is a price", () => {
  const price = (priceCny: number | null, priceUnit: ModelInfo["priceUnit"]) =>
    entryPrice({ priceCny, priceUnit } as ModelInfo);
  expect(price(0, "call")).toBe("¥0.00 / 次");
  expect(price(0.5, "token")).toBe("¥0.50 / 1M");
  expect(price(null, "unknown")).toBe("以网关计费为准");
});
