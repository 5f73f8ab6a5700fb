/*
 * Holds the choices for the official market's filters and turns the chosen values into a query for
 * the site and into words for the list's count. NO_FILTERS is the neutral state against which
 * areActive measures.
 */
import type {
  OfficialItemType,
  OfficialMarketQuery,
} from "../../../../../shared/types/official.ts";

/** The first stands for all of them and is never sent. */
export const OFFICIAL_CATEGORIES = [
  "全部",
  "短剧",
  "漫剧",
  "写作",
  "小说",
  "剧本",
  "分镜",
  "工具",
  "其他",
] as const;

export const TYPE_OPTIONS = [
  { value: "all", label: "全部" },
  { value: "skill", label: "Skill" },
  { value: "mcp", label: "MCP" },
] as const;

export const SORT_OPTIONS = [
  { value: "featured", label: "精选" },
  { value: "downloads", label: "最多下载" },
  { value: "updated", label: "最近更新" },
] as const;

export interface OfficialFilters {
  /** The search text in force. */
  q: string;
  category: (typeof OFFICIAL_CATEGORIES)[number];
  type: "all" | OfficialItemType;
  sort: (typeof SORT_OPTIONS)[number]["value"];
}

export const NO_FILTERS: OfficialFilters = {
  q: "",
  category: "全部",
  type: "all",
  sort: "featured",
};

/**
 * Compares every field with NO_FILTERS, the sort too: choosing "downloads" alone makes the filters
 * active, though narrowedTo has no word for it.
 */
export function areActive(filters: OfficialFilters): boolean {
  return Object.entries(NO_FILTERS).some(
    ([name, value]) => filters[name as keyof OfficialFilters] !== value,
  );
}

/**
 * Spreading false adds no key, so neutral filters are left out: category "小说" with the rest
 * neutral gives { category: "小说", sort: "featured" }.
 */
export function queryOf({ q, category, type, sort }: OfficialFilters): OfficialMarketQuery {
  return {
    ...(type !== "all" && { type }),
    ...(q && { q }),
    ...(category !== "全部" && { category }),
    sort,
  };
}

/** What narrows the list, in words, behind its count. */
export function narrowedTo({ category, type }: OfficialFilters): string {
  // "小说" with "mcp" gives " · 小说 · MCP"; with both neutral the result is an empty string.
  const words = [category === "全部" ? "" : category, type === "all" ? "" : TYPE_WORDS[type]];
  return words
    .filter(Boolean)
    .map((word) => ` · ${word}`)
    .join("");
}

const TYPE_WORDS: Record<OfficialItemType, string> = { skill: "Skill", mcp: "MCP" };
