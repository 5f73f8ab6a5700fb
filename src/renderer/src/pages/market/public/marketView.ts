/*
 * Sorts skill search hits into facets by the words they contain and ranks them by how much they
 * speak of creative writing. The hook first drops the hits outside the chosen facet and then, if
 * asked, puts the best scores on top. Both steps look only at a hit's name and description, and
 * the list passed in stays as it was.
 */
import { useMemo } from "react";
import type { SkillSearchHit } from "../../../../../shared/types/skills.ts";

const ALL = "全部";
const OTHER = "其他";

/** A hit belongs to every facet of which a word stands in its name or description. */
const FACET_RULES = [
  ["短剧", /短剧|剧集|竖屏|爽剧|微短剧/],
  ["漫剧", /漫剧|漫画|条漫|分格|漫改/],
  ["写作", /写作|文笔|文风|笔法|文案|写手|作家|网文|改稿|润色/],
  ["小说", /小说|长篇|连载|番茄|起点|晋江|网文/],
  ["剧本", /剧本|台词|场次|screenplay|script/i],
  ["分镜", /分镜|镜头|storyboard|景别|运镜/i],
  ["视频", /视频|剪映|剪辑|混剪|成片|短片|video/i],
  ["图像", /图像|生图|绘图|图片|海报|视觉|配图|image|prompt/i],
] as const;

export type MarketFacet = typeof ALL | typeof OTHER | (typeof FACET_RULES)[number][0];

export const MARKET_FACETS: readonly MarketFacet[] = [
  ALL,
  ...FACET_RULES.map(([facet]) => facet),
  OTHER,
];

/**
 * Keep these in lower case, since the text is lowered before it is searched for them.
 */
const RECOMMEND_TERMS = [
  "短剧",
  "漫剧",
  "写作",
  "小说",
  "剧本",
  "分镜",
  "storyboard",
  "screenplay",
  "novel",
];

type Described = Pick<SkillSearchHit, "name" | "description">;

export function hitFacets({ name, description }: Described): MarketFacet[] {
  const text = `${name} ${description}`;
  // None of the patterns has the g flag, so test keeps no position from one hit to the next. A hit
  // can land in several facets: 网文 alone gives both 写作 and 小说.
  return FACET_RULES.filter(([, words]) => words.test(text)).map(([facet]) => facet);
}

export function matchFacet(hit: Described, facet: MarketFacet): boolean {
  if (facet === ALL) return true;
  const facets = hitFacets(hit);
  return facet === OTHER ? facets.length === 0 : facets.includes(facet);
}

/** How much a hit has to do with creative writing. */
export function curatedScore({ name, description }: Described): number {
  const count = (text: string) =>
    RECOMMEND_TERMS.filter((term) => text.toLowerCase().includes(term)).length;
  // Counts different terms, not repetitions. A name with 短剧 and a description with 小说 and Novel
  // score 4 × 1 + 2 × 2 = 8.
  return 4 * count(name) + 2 * count(description);
}

export function isCurated(hit: Described): boolean {
  return curatedScore(hit) > 0;
}

/** The name under which the market installs the hit. */
export function slugOf({ fullName, name }: SkillSearchHit): string {
  return fullName.includes("/") ? (fullName.split("/").at(-1) ?? "") : name;
}

/** Equals stay in the market's order. */
export function sortRecommended(hits: readonly SkillSearchHit[]): SkillSearchHit[] {
  // Copies first because sort works in place and would reorder the caller's list.
  return [...hits].sort((a, b) => curatedScore(b) - curatedScore(a));
}

export function useMarketView(
  hits: readonly SkillSearchHit[],
  facet: MarketFacet,
  recommend: boolean,
): readonly SkillSearchHit[] {
  return useMemo(() => {
    const matching = hits.filter((hit) => matchFacet(hit, facet));
    return recommend ? sortRecommended(matching) : matching;
  }, [hits, facet, recommend]);
}
