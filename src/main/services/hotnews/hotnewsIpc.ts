import { handle } from "../../base/handlers.ts";
import { analyzeTopics } from "./analyzeTopics.ts";
import { getHotTopicFeed } from "./feed.ts";

export function registerHotnewsIpc(): void {
  handle("hotnews", {
    feed: (options) => getHotTopicFeed(Boolean(options?.refresh)),
    analyze: (request) => ({
      insights: analyzeTopics(request?.topics ?? [], request?.instruction ?? ""),
    }),
  });
}
