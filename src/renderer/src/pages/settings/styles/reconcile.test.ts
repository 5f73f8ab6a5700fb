import { expect, test } from "vitest";
import type { StyleCatalog, StylePreset } from "../../../../../shared/types/catalog.ts";
import { reconcile, type StyleChange } from "./reconcile.ts";

const preset = (id: string) => ({ id }) as StylePreset;
const catalog = (...ids: string[]) =>
  ({ presets: ids.map(preset), feedUrl: ids.join() }) as StyleCatalog;

test.each<[string, StyleCatalog | null, StyleCatalog, StyleChange | undefined, string[]]>([
  ["an answer with presets", catalog("a"), catalog("b"), undefined, ["b"]],
  ["the first answer", null, catalog(), undefined, []],
  ["an empty answer to a sync", catalog("a"), catalog(), undefined, ["a"]],
  ["an empty answer to an addition", catalog("a"), catalog(), { added: preset("b") }, ["a", "b"]],
  ["an empty answer to a removal", catalog("a", "b"), catalog(), { removed: "a" }, ["b"]],
])("after %s", (_, previous, answer, change, expected) => {
  const next = reconcile(previous, answer, change);
  expect(next.presets.map(({ id }) => id)).toEqual(expected);
  expect(next.feedUrl).toBe(answer.feedUrl);
});
