/*
 * Pins down how a store item is put into words, found by a search and recognised as installed. The
 * functions are pure, so plain objects do and nothing is mocked.
 */
import { expect, test } from "vitest";
import type { OfficialMarketItem, OfficialMcpConfig } from "../../../../shared/types/official.ts";
import { detailCommand, isMcpInstalled, matchItem, transportSummary } from "./mcpItems.ts";

/**
 * Has no tags and no mcpConfig, so each test adds just what it is about.
 */
const ITEM = {
  ...{ id: "1", type: "mcp", slug: "shelf", name: "书架", description: "Reads Files" },
  ...{ author: "青灯社", version: "1", category: "工具", official: true, featured: false },
} satisfies OfficialMarketItem;

// Each row holds a configuration, the card's label and command joined by "：", and the detail's
// command. The http row shows where the two part: the card misses a URL while the detail tells the
// command x.
test.each<[OfficialMcpConfig | undefined, string, string]>([
  [undefined, "未提供配置：mcpConfig 缺失", "—"],
  [{ transport: "sse", url: "https://h" }, "SSE 远程：https://h", "https://h"],
  [{ transport: "http", command: "x" }, "HTTP 远程：（未提供 URL）", "x"],
  [{ command: "npx", args: ["", "a b"] }, "stdio 本地进程：npx a b", "npx a b"],
  [{}, "stdio 本地进程：（未提供命令）", "（未提供启动命令）"],
])("the configuration %j is told in words", (mcpConfig, onCard, inDetail) => {
  const { label, cmd } = transportSummary({ mcpConfig });
  expect(`${label}：${cmd}`).toBe(onCard);
  expect(detailCommand({ mcpConfig })).toBe(inDetail);
});

test("a search looks at all of an item's words at once", () => {
  const item = { ...ITEM, tags: ["检索"] };
  // "files 工具" spans the description and the category and differs in case; the blank word finds
  // everything.
  const found = [" ", "files 工具", "青灯社", "检索", "没有"].map((word) => matchItem(item, word));
  expect(found).toEqual([true, true, true, true, false]);
});

test("an item is installed under its slug or its name", () => {
  const installed = (server: { name: string; marketSlug?: string }, slug = "shelf") =>
    isMcpInstalled([server], { ...ITEM, slug });
  expect(installed({ name: "改了名", marketSlug: "shelf" })).toBe(true);
  expect(installed({ name: "书架" })).toBe(true);
  // Two empty slugs must not count as a match.
  expect(installed({ name: "别的", marketSlug: "" }, "")).toBe(false);
});
