import type { BridgeApi } from "../../../shared/contract.ts";
import type { HotTopic } from "../../../shared/types/hotnews.ts";
import { now } from "./frame/time.ts";

const TOPICS: HotTopic[] = [
  {
    id: "demo-1",
    title: "AI 短剧创作成为内容行业新风口",
    source: "微博",
    hot: "982万",
    tags: ["短剧", "AI"],
  },
  {
    id: "demo-2",
    title: "一部短剧从剧本到成片的 AI 工作流拆解",
    source: "知乎",
    hot: "643万",
    tags: ["短剧", "工作流"],
  },
  {
    id: "demo-3",
    title: "小红书笔记带货转化率提升的排版技巧",
    source: "小红书",
    hot: "376万",
    tags: ["小红书", "带货"],
  },
  {
    id: "demo-4",
    title: "公众号长文如何用 AI 做选题与提纲",
    source: "公众号",
    hot: "288万",
    tags: ["公众号", "写作"],
  },
];

export const hotnews: BridgeApi["hotnews"] = {
  feed: async () => ({
    topics: TOPICS,
    sources: [{ id: "demo", name: "内置示例热榜", count: TOPICS.length }],
    fetchedAt: now(),
    mode: "demo",
  }),
  async analyze(request) {
    const insights = (request?.topics ?? []).map(({ id, tags = ["综合"] }, index) => ({
      id,
      insight: `【${tags.join(" / ")}】示例分析：适合做系列内容。`,
      relevance: 60 + ((7 * index) % 35),
      tags,
    }));
    return { insights };
  },
};
