/*
 * Puts an official item's configuration into words, matches it against a search and tells whether
 * it is already installed. Card and detail share commandOf but fall back differently when a part
 * is absent.
 */
import type { McpServerConfig } from "../../../../shared/types/mcp.ts";
import type { OfficialMarketItem } from "../../../../shared/types/official.ts";

export interface TransportSummary {
  label: string;
  cmd: string;
  icon: "stdio" | "http";
}

/** How an item of the store is reached, as its card tells it. */
export function transportSummary({
  mcpConfig,
}: Pick<OfficialMarketItem, "mcpConfig">): TransportSummary {
  if (!mcpConfig) return { label: "未提供配置", cmd: "mcpConfig 缺失", icon: "stdio" };
  const { transport, url } = mcpConfig;
  // Any other transport, an absent one included, is told as stdio.
  if (transport === "http" || transport === "sse") {
    const label = transport === "sse" ? "SSE 远程" : "HTTP 远程";
    return { label, cmd: url ?? "（未提供 URL）", icon: "http" };
  }
  return { label: "stdio 本地进程", cmd: commandOf(mcpConfig) || "（未提供命令）", icon: "stdio" };
}

/** The same for its detail, whatever the transport. */
export function detailCommand({ mcpConfig }: Pick<OfficialMarketItem, "mcpConfig">): string {
  if (!mcpConfig) return "—";
  return commandOf(mcpConfig) || mcpConfig.url || "（未提供启动命令）";
}

function commandOf({ command, args = [] }: NonNullable<OfficialMarketItem["mcpConfig"]>): string {
  // Empty parts drop out, so "npx" with ["", "a b"] gives "npx a b". Nothing is quoted: the text
  // is for reading, not for running.
  return [command, ...args].filter(Boolean).join(" ");
}

export function matchItem(item: OfficialMarketItem, keyword: string): boolean {
  const { name, description, category, author, tags = [] } = item;
  const text = [name, description, category, author, ...tags].filter(Boolean).join(" ");
  // The keyword is one substring, so several words must stand side by side in the order of the
  // joined fields. A blank one matches every item.
  return text.toLowerCase().includes(keyword.trim().toLowerCase());
}

/** A connector made by hand counts too when it bears the item's name. */
export function isMcpInstalled(
  servers: readonly Pick<McpServerConfig, "marketSlug" | "name">[],
  item: Pick<OfficialMarketItem, "slug" | "name"> | null,
): boolean {
  if (!item) return false;
  const { slug, name } = item;
  // The check on slug keeps an item without one from matching servers whose marketSlug is empty
  // too.
  return servers.some((server) => (slug && server.marketSlug === slug) || server.name === name);
}
