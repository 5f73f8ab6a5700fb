import type { McpServerConfig } from "./mcp.ts";

export interface OfficialStatus {
  ok: boolean;
  version: string;
  uptime?: number;
  baseUrl: string;
  checkedAt: string;
  error?: string;
}

export type OfficialItemType = "skill" | "mcp";

export interface OfficialMarketQuery {
  type?: OfficialItemType;
  q?: string;
  category?: string;
  sort?: string;
  page?: number;
  pageSize?: number;
}

export interface OfficialMcpConfig {
  transport?: "stdio" | "http" | "sse";
  command?: string;
  args?: string[];
  url?: string;
  env?: Record<string, string>;
  usage?: string;
}

export interface OfficialMarketItem {
  id: string;
  type: OfficialItemType;
  slug: string;
  name: string;
  description: string;
  /** Markdown. */
  details?: string;
  author: string;
  version: string;
  category: string;
  tags?: string[];
  official: boolean;
  featured: boolean;
  installs?: number;
  downloads?: number;
  publishedAt?: string;
  /** A full address or a path on the site. */
  iconUrl?: string;
  downloadUrl?: string;
  mcpConfig?: OfficialMcpConfig;
}

export interface OfficialMarketList {
  items: OfficialMarketItem[];
  total: number;
  page: number;
  pageSize: number;
}

export interface OfficialInstallResult {
  ok: boolean;
  message: string;
}

export interface OfficialMcpInstallResult extends OfficialInstallResult {
  server?: McpServerConfig;
  /** The item as the site offers it by now, where that isn't what was shown: nothing was installed. */
  changed?: OfficialMarketItem;
}

export type OfficialStyleKind = "bible" | "prompt";

export interface OfficialStylesRequest {
  kind: OfficialStyleKind;
}

/** Passed on as the site sends it, so any field may be missing. */
export interface OfficialStyleItem {
  id?: string;
  slug?: string;
  name?: string;
  kind?: OfficialStyleKind;
  /** The prompt fragment. */
  content?: string;
  genres?: string[];
  description?: string;
  version?: string;
  publishedAt?: string;
}
