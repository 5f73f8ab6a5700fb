import { beforeEach, expect, test, vi } from "vitest";
import type {
  MarketSearchResult,
  MarketSkillDetail,
  SkillSearchHit,
} from "../../../../shared/types/skills.ts";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { useSkills } from "./skills.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const store = useSkills.getState;
const hit = (namespace: string, slug: string): SkillSearchHit => ({
  name: `${slug} 技能`,
  namespace,
  fullName: `@${namespace}/${slug}`,
  description: "",
  version: "1.0.0",
  installed: false,
});
const found = (...hits: SkillSearchHit[]): MarketSearchResult => ({
  hits,
  total: hits.length,
  hasMore: false,
});

beforeEach(() => useSkills.setState(useSkills.getInitialState(), true));

test("only the search started last counts; a failed one keeps the hits and its words", async () => {
  const slow = later<MarketSearchResult>();
  const fast = later<MarketSearchResult>();
  script({
    "skills.marketSearch": (query) => (query?.keyword === "慢" ? slow.promise : fast.promise),
  });
  const searches = [store().searchMarket({ keyword: "慢" }), store().searchMarket({ keyword: "" })];
  slow.give(found(hit("a", "slow")));
  await searches[0];
  expect(store()).toMatchObject({ marketHits: [], marketLoading: true });
  fast.give(found(hit("a", "fast")));
  await searches[1];
  expect(store()).toMatchObject({ marketHits: [{ fullName: "@a/fast" }], marketLoading: false });

  script({});
  await store().searchMarket({ category: "写作" });
  expect(store()).toMatchObject({
    marketHits: [{ fullName: "@a/fast" }],
    marketLoading: false,
    marketError: expect.stringMatching(/./),
    category: "写作",
  });
});

test("a detail closed or replaced meanwhile doesn't come back", async () => {
  const answer = later<MarketSkillDetail>();
  script({ "skills.marketDetail": () => answer.promise });
  const opening = store().openDetail("x", "a");
  store().closeDetail();
  expect(store().detailLoading).toBe(false);
  answer.give({ name: "晚到" });
  await opening;
  expect(store().detail).toBeNull();
});

test("an empty detail is made from the hit of the same namespace", async () => {
  useSkills.setState({ marketHits: [hit("a", "x"), hit("b", "xx")], marketTop: [hit("b", "x")] });
  script({ "skills.marketDetail": () => ({ tags: [] }) });
  await store().openDetail("x", "b");
  expect(store().detail).toMatchObject({ slug: "x", namespace: "b", name: "x 技能", tags: [] });
  await store().openDetail("nowhere");
  expect(store()).toMatchObject({ detail: null, detailLoading: false });
});

test("an install refreshes the lists only when the core has installed the skill", async () => {
  script({ "skills.marketInstall": () => ({ ok: false, message: "该技能已安装" }) });
  expect(await store().install("x", "a")).toBe(false);
  expect(calls).toHaveLength(1);

  useSkills.setState({ detail: { slug: "x", namespace: "a", name: "诗" } });
  script({ "skills.marketInstall": () => ({ ok: true, message: "安装成功" }) });
  expect(await store().install("x", "a")).toBe(true);
  expect(calls.map(([name]) => name)).toEqual([
    "skills.marketInstall",
    "skills.marketSearch",
    "skills.marketTop",
    "skills.listLocal",
  ]);
  expect(store()).toMatchObject({ installing: null, detail: { name: "诗", installed: true } });
});

test("a skill that stays says why", async () => {
  script({
    "skills.uninstall": () => {
      throw new Error("卸载失败：文件被占用");
    },
  });
  expect(await store().uninstall("local/x")).toBe("卸载失败：文件被占用");
  script({ "skills.uninstall": () => [] });
  expect(await store().uninstall("local/x")).toBeNull();
});
