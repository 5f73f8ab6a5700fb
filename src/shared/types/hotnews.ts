export interface HotTopic {
  id: string;
  title: string;
  source: string;
  /** Heat as shown, e.g. "982万". */
  hot?: string;
  url?: string;
  publishedAt?: string;
  tags?: string[];
}

export interface HotTopicSource {
  /** The feed's address, or "demo". */
  id: string;
  name: string;
  count: number;
  error?: string;
}

export interface HotTopicFeed {
  topics: HotTopic[];
  sources: HotTopicSource[];
  fetchedAt: string;
  mode: "remote" | "demo";
}

export interface HotTopicFeedRequest {
  refresh?: boolean;
}

export interface TopicAnalyzeRequest {
  topics?: HotTopic[];
  instruction?: string;
}

export interface TopicInsight {
  /** The topic's id. */
  id: string;
  insight: string;
  /** 10 to 99. */
  relevance: number;
  tags: string[];
}

export interface TopicAnalyzeResult {
  insights: TopicInsight[];
}
