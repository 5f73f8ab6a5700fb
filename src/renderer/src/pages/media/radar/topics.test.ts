import { expect, test } from "vitest";
import {
  collectTopicTags,
  deriveSourceTabs,
  filterHotTopics,
  hotFeedNotice,
  mergeTopicInsights,
  NO_FILTER,
  type RadarTopic,
  relevanceFloor,
  summarizeRelevance,
} from "./topics.ts";

const topic = (id: string, fields: Partial<RadarTopic> = {}): RadarTopic => ({
  id,
  title: id,
  source: "微博",
  ...fields,
});

test("sources keep the order of the list", () => {
  const topics = [topic("a"), topic("b", { source: " " }), topic("c", { source: "微博 " })];
  expect(deriveSourceTabs(topics).map(({ label, count }) => [label, count])).toEqual([
    ["全部", 3],
    ["微博", 2],
    ["未分类", 1],
  ]);
  expect(deriveSourceTabs([])).toHaveLength(1);
});

test("filters narrow together; what was never analysed isn't relevant", () => {
  const topics = [
    topic("AI 短剧", { relevance: 74, tags: ["短剧 "] }),
    topic("ai 写作", { relevance: 75, source: "" }),
    topic("AI 出海"),
    topic("小说", { relevance: 99 }),
  ];
  const shown = (filter: Partial<typeof NO_FILTER>) =>
    filterHotTopics(topics, { ...NO_FILTER, ...filter }).map(({ title }) => title);
  expect(shown({ query: " Ai " })).toEqual(["AI 短剧", "ai 写作", "AI 出海"]);
  expect(shown({ minRelevance: 60, sortByRelevance: true })).toEqual([
    "小说",
    "ai 写作",
    "AI 短剧",
  ]);
  expect(shown({ sortByRelevance: true }).at(-1)).toBe("AI 出海");
  expect(shown({ minRelevance: 60, onlyHigh: true })).toEqual(["ai 写作", "小说"]);
  expect(shown({ source: "未分类" })).toEqual(["ai 写作"]);
  expect(shown({ tag: "短剧" })).toEqual(["AI 短剧"]);
  expect(relevanceFloor({ minRelevance: 80, onlyHigh: true })).toBe(80);
});

test("an analysis adds to its topics", () => {
  const topics = [topic("a", { tags: ["旧"] }), topic("b", { tags: ["旧"], relevance: 10 })];
  const found = { insight: "看", relevance: 60 };
  const merged = mergeTopicInsights(topics, [
    { id: "a", ...found, tags: ["短剧"] },
    { id: "b", ...found, tags: [] },
    { id: "gone", ...found, tags: [] },
  ]);
  expect(merged).toEqual([
    { ...topics[0], ...found, tags: ["短剧"] },
    { ...topics[1], ...found },
  ]);
  const scored = [59, 60, 74, 75, undefined].map((relevance) => topic("x", { relevance }));
  expect(summarizeRelevance(scored)).toEqual({ high: 1, mid: 2, low: 1 });
});

test("tags are counted, then in the order of the dictionary", () => {
  const tags = ["AI", "工作流", "短剧", "带货", "出海"];
  const topics = [topic("a", { tags }), topic("b", { tags: [" 热点", "热点", " "] })];
  expect(collectTopicTags(topics).map(({ tag }) => tag)).toEqual([
    "热点",
    "出海",
    "带货",
    "短剧",
    "工作流",
    "AI",
  ]);
});

test("topics that are earlier ones say so", () => {
  const failed = { id: "a", name: "a", count: 0, error: "HTTP 502" };
  const feed = { topics: [topic("a")], fetchedAt: "", mode: "remote" as const };
  expect(hotFeedNotice({ ...feed, sources: [failed] }, true)).toContain("上一次的热榜");
  const sources = [failed, { ...failed, count: 1, error: undefined }];
  expect(hotFeedNotice({ ...feed, sources }, true)).toContain("其余来源");
});
