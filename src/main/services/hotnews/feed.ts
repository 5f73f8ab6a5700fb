import { messageOf } from "../../../shared/messageOf.ts";
import { list, record, text } from "../../../shared/shape.ts";
import {
  type HotTopic,
  type HotTopicFeed,
  type HotTopicSource,
  hotTopic,
} from "../../../shared/types/hotnews.ts";
import { fetchWhole, jsonIn } from "../../base/http.ts";
import { runState } from "../../base/runState.ts";
import { createStore } from "../../base/store.ts";
import { getSettingsSync } from "../settings/settings.ts";
import { demoFeed } from "./demoTopics.ts";
import { topicsIn, withOwnIds } from "./feedItems.ts";

const CACHE_MS = 300_000;
const FEEDS_AT_MOST = 6;
const TIME_LIMIT_MS = 12_000;
const LONGEST_FEED = 5 * 2 ** 20;

const state = runState(() => ({ feed: null as HotTopicFeed | null, cachedAt: 0 }));

/** The last real topics, and the addresses that they came from. */
const lastTopics = createStore({
  name: "hot-topics.json",
  shape: record({ from: text(), fetchedAt: text(), topics: list(hotTopic) }),
  open: (stored) => stored ?? null,
  close: (last) => last,
});

/** Today's topics, from the feeds that the creator named or the built-in list. */
export async function getHotTopicFeed(force = false): Promise<HotTopicFeed> {
  const memory = state();
  if (memory.feed && !force && Date.now() - memory.cachedAt < CACHE_MS) return memory.feed;
  const feed = await assembleFeed();
  Object.assign(memory, { feed, cachedAt: Date.now() });
  return feed;
}

interface Answer {
  source: HotTopicSource;
  topics: HotTopic[];
}

async function assembleFeed(): Promise<HotTopicFeed> {
  const addresses = (getSettingsSync().hotTopicSources ?? [])
    .map((address) => address.trim())
    .filter((address) => address !== "")
    .slice(0, FEEDS_AT_MOST);
  /** The quickest first. */
  const arrived: Answer[] = [];
  const answers = await Promise.all(
    addresses.map(async (address, place) => {
      const answer = await readFeed(address, place);
      arrived.push(answer);
      return answer;
    }),
  );
  const sources = arrived.map(({ source }) => source);
  const collected = answers.flatMap(({ topics }) => topics);
  const from = addresses.join("\n");
  if (collected.length === 0) {
    const last = lastTopics.get();
    if (!last || last.from !== from) return demoFeed(sources.find(({ error }) => error)?.error);
    return { topics: last.topics, sources, fetchedAt: last.fetchedAt, mode: "remote" };
  }

  // A topic keeps its id however quick its feed is the next time.
  const named = withOwnIds(collected);
  for (const answer of answers) answer.topics = named.splice(0, answer.topics.length);
  const topics = arrived.flatMap((answer) => answer.topics);
  const fetchedAt = new Date().toISOString();
  lastTopics.change("ignore", () => ({ from, fetchedAt, topics }));
  return { topics, sources, fetchedAt, mode: "remote" };
}

async function readFeed(address: string, place: number): Promise<Answer> {
  const host = URL.canParse(address) ? new URL(address).hostname : "";
  const source = { id: address, name: host || `源 ${place + 1}` };
  try {
    const request = { addressField: "热点 JSON 数据源" };
    const { ok, status, body } = await fetchWhole(address, TIME_LIMIT_MS, request, LONGEST_FEED);
    if (!ok) throw new Error(`HTTP ${status}`);
    const topics = topicsIn(jsonIn(body), host);
    return { source: { ...source, count: topics.length }, topics };
  } catch (error) {
    return { source: { ...source, count: 0, error: messageOf(error) }, topics: [] };
  }
}
