import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { remedyFor } from "../../../shared/modelRemedies.ts";
import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { newDataRoot, startTestCore } from "../../testing/testCore.ts";
import { startTestFeed } from "../../testing/testFeed.ts";
import { setSettings } from "../settings/settings.ts";
import { getModelCatalog } from "./modelCatalog.ts";

async function startWithGateway(baseUrl: string, change: Partial<ProviderConfig> = {}) {
  const core = await startTestCore();
  const gateway = { id: "emberquill", label: "", baseUrl, apiKey: "key", models: [] };
  setSettings({ providers: [{ ...gateway, enabled: true, isCustom: false, ...change }] });
  return core;
}

test("lists the gateway's models with their prices and keeps them", async () => {
  const feed = await startTestFeed({
    "/api/status": { data: { usd_exchange_rate: "7" } },
    "/api/pricing": {
      data: [{ model_name: "b", model_ratio: 9 }, { model_name: "b", model_ratio: 1 }, null],
      group_ratio: { default: 2 },
    },
    "/api/models": { data: { 1: ["b", "C", 5], 2: ["a", "b"], 3: null } },
  });
  const core = await startWithGateway(`${feed.origin}/v1/`);
  const [catalog, second] = await Promise.all([
    getModelCatalog({ refresh: true }),
    getModelCatalog({ refresh: true }),
  ]);
  expect(second).toBe(catalog);
  expect(catalog).toMatchObject({
    models: [{ name: "a", priceCny: null }, { name: "b", priceCny: 28 }, { name: "C" }],
    sources: ["pricing", "models"],
    groupRatio: 2,
    usdExchangeRate: 7,
    complete: true,
  });
  expect(feed.requests.map(({ url, headers }) => [url, headers.authorization])).toEqual([
    ["/api/status", undefined],
    ["/api/pricing", undefined],
    ["/api/models", "Bearer key"],
  ]);
  expect(await getModelCatalog()).toBe(catalog);
  expect(core.readJson("data", "models.json")).toEqual(catalog);
  await core.quit();
});

test("a sync that began without the key gives way to one with it", async () => {
  let answerFirst = () => {};
  const firstAnswer = new Promise<Response>((resolve) => {
    answerFirst = () => resolve(Response.json({}));
  });
  const answer = vi.fn(async (_: string, { headers }: RequestInit) => {
    const hasKey = JSON.stringify(headers ?? "").includes("Bearer");
    return Response.json({ data: hasKey ? { 1: ["opened"] } : {} });
  });
  vi.stubGlobal("fetch", answer.mockReturnValueOnce(firstAnswer));
  const core = await startWithGateway("https://gateway.test/v1", { apiKey: "" });
  const early = getModelCatalog();
  const [gateway] = (await core.invoke("settings.get")).providers;
  if (gateway) setSettings({ providers: [{ ...gateway, apiKey: "key" }] });
  const forced = await getModelCatalog({ refresh: true });
  answerFirst();
  expect(forced.models).toMatchObject([{ name: "opened" }]);
  expect(await early).toBe(forced);
  expect(await getModelCatalog()).toBe(forced);
  vi.unstubAllGlobals();
  await core.quit();
});

test("asks the model list when the gateway names no channels", async () => {
  const feed = await startTestFeed({
    "/api/status": { data: { usd_exchange_rate: -1 } },
    "/api/pricing": { data: "none", group_ratio: { default: "2" } },
    "/v1/models": { data: [{ id: "m" }, { id: "" }, 3] },
  });
  const core = await startWithGateway(feed.origin, { id: "other", apiKey: "" });
  expect(await getModelCatalog()).toMatchObject({
    models: [{ name: "m", priceSource: "none" }],
    sources: ["pricing", "v1/models"],
    groupRatio: 1,
    usdExchangeRate: 7.3,
    complete: false,
  });
  await core.quit();
});

test("a gateway that can't be reached leaves an empty catalog", async () => {
  const feed = await startTestFeed({ "/v1/models": "cut" });
  const core = await startWithGateway(feed.origin);
  const empty = { models: [], sources: [], usdExchangeRate: 7.3, complete: false, syncedAt: "" };
  expect(await getModelCatalog()).toMatchObject(empty);
  expect(feed.requests.filter(({ url }) => url === "/v1/models")).toHaveLength(1);
  await core.quit();
});

test.each([
  ["", /先到「账号」页绑定/],
  ["key", /没有给出模型列表/],
])(
  "with the key %j a gateway that names no models leaves the last list and says why",
  async (apiKey, error) => {
    const named = { data: { 1: ["m"] } };
    const feed = await startTestFeed({ "/api/pricing": { data: [] }, "/api/models": named });
    const core = await startWithGateway(feed.origin);
    await getModelCatalog();
    vi.stubGlobal("fetch", async () => Response.json({ data: [] }));
    const [gateway] = (await core.invoke("settings.get")).providers;
    if (gateway) setSettings({ providers: [{ ...gateway, apiKey }] });
    const catalog = await getModelCatalog({ refresh: true });
    expect(catalog).toMatchObject({ models: [{ name: "m" }], error: expect.stringMatching(error) });
    expect(remedyFor(catalog.error)?.page).toBe("account");
    vi.unstubAllGlobals();
    await core.quit();
  },
);

test("the key never leaves in the clear for a gateway with a secure address", async () => {
  const sent: [string, unknown][] = [];
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    sent.push([url, init.headers]);
    const cause = { code: "ECONNREFUSED" };
    if (url.startsWith("https:")) throw new TypeError("fetch failed", { cause });
    return Response.json({ data: [] });
  });
  const core = await startWithGateway("https://gateway.test/v1");
  await getModelCatalog();
  vi.unstubAllGlobals();
  expect(sent).toContainEqual(["http://gateway.test/api/models", undefined]);
  expect(JSON.stringify(sent)).not.toContain("Bearer");
  await core.quit();
});

test.each([
  ["young copy on the disk is used", 9, {}],
  ["old one too, where the gateway doesn't answer", 11, { error: "无法连接砚羽网关，请检查网络" }],
])("a %s", async (_, minutes, told) => {
  const root = newDataRoot();
  mkdirSync(join(root, "data"));
  const syncedAt = new Date(Date.now() - minutes * 60_000).toISOString();
  const models = [{ name: "known" }];
  writeFileSync(join(root, "data", "models.json"), JSON.stringify({ models, syncedAt }));
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("fetch failed")));
  const core = await startTestCore(root);
  expect(await getModelCatalog()).toMatchObject({ models, syncedAt, ...told });
  vi.unstubAllGlobals();
  await core.quit();
});
