import { isRecord } from "../../../shared/isRecord.ts";
import type { HotTopic } from "../../../shared/types/hotnews.ts";
import { asRecord } from "../../base/asRecord.ts";
import { text, texts } from "../../base/rightFields.ts";

const TAGS_AT_MOST = 6;

/** The topics of a feed's answer, which may be a list or hold one. */
export function topicsIn(answer: unknown, host: string): HotTopic[] {
  const { items, data, topics } = asRecord(answer);
  const list = [answer, items, data, topics].find((candidate) => Array.isArray(candidate)) ?? [];
  return list.flatMap((item, place) => normalizeTopic(item, host, place) ?? []);
}

function normalizeTopic(item: unknown, host: string, place: number): HotTopic | undefined {
  if (!isRecord(item)) return undefined;
  /** The first of these fields that holds a text or a number counts, also when it is empty. */
  const first = (...fields: string[]) =>
    fields.map((field) => text(item[field])).find((value) => value !== undefined);
  const title = first("title", "name", "word", "hotword")?.trim();
  if (!title) return undefined;
  const link = [item.url, item.link].find((address) => typeof address === "string");
  return {
    id: first("id", "uuid") || `${host}-${place}`,
    title,
    source: first("source", "platform", "from") ?? host,
    hot: first("hot", "hotValue", "heat", "num"),
    url: link,
    publishedAt: typeof item.publishedAt === "string" ? item.publishedAt : undefined,
    tags: Array.isArray(item.tags) ? texts(item.tags.slice(0, TAGS_AT_MOST)) : undefined,
  };
}

/** Feeds repeat ids, their own and each other's: later topics get a number behind theirs. */
export function withOwnIds(topics: readonly HotTopic[]): HotTopic[] {
  const taken = new Set(topics.map(({ id }) => id));
  /** The last number of each id: a feed may give thousands of topics the same. */
  const numbers = new Map<string, number>();
  return topics.map((topic) => {
    const { id } = topic;
    const last = numbers.get(id);
    let number = (last ?? 0) + 1;
    while (last && taken.has(`${id}-${number}`)) number += 1;
    numbers.set(id, number);
    return last ? { ...topic, id: `${id}-${number}` } : topic;
  });
}
