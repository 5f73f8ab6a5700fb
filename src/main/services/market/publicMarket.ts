import { isRecord } from "../../../shared/isRecord.ts";
import type {
  MarketSearchQuery,
  MarketSearchResult,
  MarketSkillDetail,
  SkillSearchHit,
} from "../../../shared/types/skills.ts";
import { asRecord, recordsIn } from "../../base/asRecord.ts";
import { listLocalSkillsSync } from "../skills/skillsFolder.ts";
import { toDetail, toHit } from "./marketItems.ts";
import { getJson } from "./marketRequest.ts";

const TOP_LENGTH = 12;

/** What the market sorts by, for what may be asked. Anything else gives the most downloaded. */
const SORT_KEYS = new Map([
  ["new", "updated_at"],
  ["name", "score"],
  ["score", "score"],
  ["installs", "installs"],
  ["stars", "stars"],
  ["updated_at", "updated_at"],
]);

export async function marketSearch(query: MarketSearchQuery = {}): Promise<MarketSearchResult> {
  const { category = "", page = 1, pageSize = 24, sortBy = "" } = query;
  const keyword = query.keyword?.trim();
  const wanted = category === "全部" ? "" : category.trim();
  const search = new URLSearchParams({
    ...(keyword && { keyword }),
    ...(wanted && { category: wanted }),
    page: String(page),
    pageSize: String(pageSize),
    sortBy: SORT_KEYS.get(sortBy) ?? "downloads",
  });
  const { skills, total = skills.length } = readList(await getJson(`/api/skills?${search}`));
  return { hits: toHits(skills), total, hasMore: page * pageSize < total };
}

export async function marketTop(): Promise<SkillSearchHit[]> {
  const { skills } = readList(await getJson("/api/skills/top"));
  return toHits(skills.slice(0, TOP_LENGTH));
}

/** Null when the market can't tell. */
export async function marketDetail(
  slug: string,
  namespace?: string,
): Promise<MarketSkillDetail | null> {
  const query = namespace ? `?namespace=${encodeURIComponent(namespace)}` : "";
  const path = `/api/v1/skills/${encodeURIComponent(slug)}${query}`;
  const answer = await getJson(path).catch(() => null);
  if (!isRecord(answer)) return null;
  const detail = toDetail(answer);
  const ownSlug = detail.slug || slug;
  const installed = detail.installed || listLocalSkillsSync().some(({ id }) => id === ownSlug);
  return { namespace, ...detail, slug: ownSlug, installed };
}

function readList(answer: unknown): { skills: Record<string, unknown>[]; total?: number } {
  const { skills, total } = asRecord(asRecord(answer).data);
  return { skills: recordsIn(skills), ...(typeof total === "number" && { total }) };
}

function toHits(items: Record<string, unknown>[]): SkillSearchHit[] {
  const local = listLocalSkillsSync();
  return items.map((item) => toHit(item, local));
}
