import type { HotTopic, HotTopicFeed, TopicInsight } from "../../../../../shared/types/hotnews.ts";

/** A topic of the feed; an analysis adds the rest. */
export interface RadarTopic extends HotTopic {
  insight?: string;
  /** 10 to 99. */
  relevance?: number;
}

export const ALL_SOURCE = "all";
const HIGH_RELEVANCE = 75;
export const MIN_RELEVANCE = 60;

const NO_SOURCE = "未分类";

export interface HotTopicFilter {
  source: string;
  query: string;
  tag: string | null;
  minRelevance: number;
  onlyHigh: boolean;
  sortByRelevance: boolean;
}

export const NO_FILTER: HotTopicFilter = {
  source: ALL_SOURCE,
  query: "",
  tag: null,
  minRelevance: 0,
  onlyHigh: false,
  sortByRelevance: false,
};

export interface SourceTab {
  id: string;
  label: string;
  count: number;
}

export interface TagStat {
  tag: string;
  count: number;
}

const sourceKey = ({ source }: HotTopic) => source.trim() || NO_SOURCE;

/** In the order in which the sources appear in the list, all of them first. */
export function deriveSourceTabs(topics: readonly HotTopic[]): SourceTab[] {
  const counts = countEach(topics.map(sourceKey));
  return [
    { id: ALL_SOURCE, label: "全部", count: topics.length },
    ...Array.from(counts, ([source, count]) => ({ id: source, label: source, count })),
  ];
}

/** The stricter of the two relevance switches. */
export function relevanceFloor({
  minRelevance,
  onlyHigh,
}: Pick<HotTopicFilter, "minRelevance" | "onlyHigh">): number {
  return Math.max(minRelevance, onlyHigh ? HIGH_RELEVANCE : 0);
}

/** The most relevant first; what was never analysed keeps its order behind them. */
export function sortTopicsByRelevance(topics: readonly RadarTopic[]): RadarTopic[] {
  return topics.toSorted((a, b) => relevanceOf(b) - relevanceOf(a));
}

const relevanceOf = ({ relevance = -1 }: RadarTopic) => relevance;

export function filterHotTopics(
  topics: readonly RadarTopic[],
  filter: HotTopicFilter,
): RadarTopic[] {
  const query = filter.query.trim().toLowerCase();
  const floor = relevanceFloor(filter);
  const shown = topics.filter(
    (topic) =>
      (filter.source === ALL_SOURCE || filter.source === sourceKey(topic)) &&
      topic.title.toLowerCase().includes(query) &&
      (filter.tag === null || topic.tags?.some((tag) => tag.trim() === filter.tag)) &&
      (floor === 0 || relevanceOf(topic) >= floor),
  );
  return filter.sortByRelevance ? sortTopicsByRelevance(shown) : shown;
}

export function mergeTopicInsights(
  topics: readonly RadarTopic[],
  insights: readonly TopicInsight[],
): RadarTopic[] {
  const byId = new Map(insights.map((insight) => [insight.id, insight]));
  return topics.map((topic) => {
    const found = byId.get(topic.id);
    if (!found) return topic;
    const { insight, relevance, tags } = found;
    return { ...topic, insight, relevance, tags: tags.length > 0 ? tags : topic.tags };
  });
}

const byText = new Intl.Collator("zh-CN").compare;

/** The most frequent first. */
export function collectTopicTags(topics: readonly HotTopic[]): TagStat[] {
  const tags = topics.flatMap((topic) => topic.tags ?? []).map((tag) => tag.trim());
  const counts = countEach(tags.filter((tag) => tag !== ""));
  return Array.from(counts, ([tag, count]) => ({ tag, count })).sort(
    (a, b) => b.count - a.count || byText(a.tag, b.tag),
  );
}

function countEach(texts: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return counts;
}

/** A feed may give its tags with their "#". */
export function hashTag(tag: string): string {
  return `#${tag.trim().replace(/^[#＃]+/, "")}`;
}

export type RelevanceTier = "high" | "mid" | "low";

export function relevanceClass(relevance: number): RelevanceTier {
  if (relevance >= HIGH_RELEVANCE) return "high";
  return relevance >= MIN_RELEVANCE ? "mid" : "low";
}

/** How many topics are in each tier; those that were never analysed are in none. */
export function summarizeRelevance(topics: readonly RadarTopic[]): Record<RelevanceTier, number> {
  const summary = { high: 0, mid: 0, low: 0 };
  for (const { relevance } of topics) {
    if (relevance !== undefined) summary[relevanceClass(relevance)] += 1;
  }
  return summary;
}

/** What the creator should know of where the topics come from; empty when all is well. */
export function hotFeedNotice({ mode, sources }: HotTopicFeed, hasOwnFeeds: boolean): string {
  const failed = sources.filter(({ error }) => error);
  const why = failed[0]?.error?.replace(/。$/, "");
  if (mode === "remote") {
    if (sources.every(({ count }) => count === 0)) {
      return `这次没有拉取到热点${why ? `（${why}）` : ""}，先展示上一次的热榜。`;
    }
    return failed.length > 0 ? `${failed.length} 个数据源拉取失败，已展示其余来源的热点。` : "";
  }
  if (why) return `数据源都没有拉取成功（${why}），先展示内置示例热榜。`;
  // They were added since, or answered with nothing that can be read as a topic.
  if (hasOwnFeeds)
    return "设置里的数据源还没有带来热点，先展示内置示例热榜；点「刷新」再拉取一次。";
  return "内置示例热榜（未配置数据源，可在设置填写热点 JSON feed）";
}
