import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { startMockMarket } from "../../selfcheck/mockMarkets.ts";
import { startTestCore } from "../../testing/testCore.ts";
import { writeSkills } from "../../testing/testSkills.ts";
import { normalizeNamespace, toDetail } from "./marketItems.ts";

afterEach(() => void vi.unstubAllEnvs());

async function startWithMarket() {
  const market = await startMockMarket();
  onTestFinished(market.close);
  vi.stubEnv("INKWREN_MARKET_URL", `${market.origin}/`);
  return { market, core: await startTestCore() };
}

test("a search sends what narrows it and marks what is installed", async () => {
  const { market, core } = await startWithMarket();
  writeSkills(core, { poster: "" });
  const query = { keyword: " ", category: "全部", page: 2, pageSize: 1, sortBy: "name" };
  const { hits, total, hasMore } = await core.invoke("skills.marketSearch", query);
  expect(market.calls).toEqual(["/api/skills?page=2&pageSize=1&sortBy=score"]);
  expect({ total, hasMore }).toEqual({ total: 3, hasMore: true });
  expect(hits).toMatchObject([
    { fullName: "@harbor/web-notes", installed: false },
    { fullName: "@lantern/short-drama-beats", description: expect.stringContaining("六个节拍") },
    { namespace: "half-page", description: "", installed: true },
  ]);

  await core.invoke("skills.marketSearch", { keyword: "短 剧", category: "写作", sortBy: "hot" });
  expect(decodeURIComponent(market.calls[1] ?? "")).toBe(
    "/api/skills?keyword=短+剧&category=写作&page=1&pageSize=24&sortBy=downloads",
  );
});

test("the market is asked twice, whatever went wrong, and then gives up", async () => {
  const { market, core } = await startWithMarket();
  market.fault = () =>
    market.calls.length === 1 ? { status: 503, body: "" } : { status: 404, body: "" };
  await expect(core.invoke("skills.marketTop")).rejects.toThrow(/^HTTP 404$/);
  expect(market.calls).toHaveLength(2);
  market.fault = () => ({ status: 200, body: "<html>" });
  expect(await core.invoke("skills.marketDetail", "a/b", "@x")).toBeNull();
  expect(market.calls.slice(2)).toEqual(Array(2).fill("/api/v1/skills/a%2Fb?namespace=%40x"));
});

test("a skill is installed once, into the market's namespace", async () => {
  const { market, core } = await startWithMarket();
  const request = { slug: "short-drama-beats", namespace: "@lantern" };
  const install = () => core.invoke("skills.marketInstall", request);
  const pushes: string[] = [];
  core.onPush((event) => pushes.push(event));
  expect(await install()).toEqual({ ok: true, message: "已安装 短剧节拍（版本 1.2.0）" });
  expect(pushes).toEqual(["skillsChanged"]);
  expect(await core.invoke("skills.listLocal")).toMatchObject([{ namespace: "lantern" }]);
  expect(await core.invoke("skills.marketDetail", request.slug)).toMatchObject({ installed: true });

  market.calls.length = 0;
  expect(await install()).toEqual({ ok: false, message: "该技能已安装" });
  expect(market.calls).toEqual([]);
  const refused = await core.invoke("skills.marketInstall", { slug: "没有" });
  expect(refused).toEqual({ ok: false, message: "安装失败：下载失败（HTTP 404）" });
  const nameless = await core.invoke("skills.marketInstall", { slug: "..." });
  expect(nameless).toEqual({ ok: false, message: "安装失败：技能名无效" });
});

test("the market tells whose a skill is in several ways", () => {
  const namespaceOf = (...items: Record<string, unknown>[]) => items.map(normalizeNamespace);
  expect(
    namespaceOf(
      { namespace: "@@a" },
      { namespace: { handle: "", displayName: "@studio" } },
      { namespace: {}, ownerName: "@b" },
      { namespace: "@" },
      {},
    ),
  ).toEqual(["@a", "studio", "b", "", "community"]);
});

test("a detail keeps the fields that pages can draw", () => {
  const odd = { name: "诗", tags: ["a", {}, 2, "a"], description: {}, downloads: "9", stars: 0 };
  const sound = { name: "诗", tags: ["a", "2"], stars: 0 };
  expect(toDetail({ ...odd, namespace: { handle: "@x" } })).toEqual({ ...sound, namespace: "x" });
});
