/*
 * Pins down how hits are sorted into facets, scored, ordered and given a slug, using small hits
 * built by one helper.
 */
import { expect, test } from "vitest";
import type { SkillSearchHit } from "../../../../../shared/types/skills.ts";
import { curatedScore, hitFacets, matchFacet, slugOf, sortRecommended } from "./marketView.ts";

/**
 * The full name follows from the name unless a test gives its own, as the slug test does.
 */
const hit = (name: string, description = "", fullName = `@a/${name}`): SkillSearchHit => ({
  ...{ name, description, fullName },
  ...{ namespace: "a", version: "", installed: false },
});

test("a hit's words put it into every facet that knows one of them", () => {
  expect(hitFacets(hit("网文大纲"))).toEqual(["写作", "小说"]);
  // The words are found in the description too, in capitals and in the plural.
  expect(hitFacets(hit("notes", "A Description of STORYBOARDS"))).toEqual(["剧本", "分镜"]);
  // Name and description are not run together: "长" and "篇" do not make up "长篇", so only "其他" is
  // left.
  expect(hitFacets(hit("长", "篇"))).toEqual([]);
  expect(matchFacet(hit("长", "篇"), "其他")).toBe(true);
  expect(matchFacet(hit("小说"), "其他")).toBe(false);
});

test("what creators need comes first, equals as the market has them", () => {
  expect(curatedScore(hit("小说写作"))).toBe(8);
  expect(curatedScore(hit("Novel", "novel storyboard, 短剧短剧"))).toBe(10);
  // The word in the name outranks the one in the description, and "a" and "c", with no such word,
  // keep their order.
  const hits = [hit("a"), hit("b", "小说"), hit("c"), hit("小说")];
  expect(sortRecommended(hits).map(({ name }) => name)).toEqual(["小说", "b", "a", "c"]);
});

test("the slug is the last part of the full name", () => {
  // A full name without a slash yields the hit's name.
  expect([hit("x", "", "@a/b/c"), hit("x", "", "plain")].map(slugOf)).toEqual(["c", "x"]);
});
