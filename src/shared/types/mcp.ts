export type McpTransport = "stdio" | "http";

export interface McpServerConfig {
  id: string;
  name: string;
  transport: McpTransport;
  command?: string;
  args: string[];
  url?: string;
  headers?: Record<string, string>;
  enabled: boolean;
  source: "local" | "market";
  marketSlug?: string;
  installedAt: string;
}

/** Null clears a field: the bridge drops undefined ones. */
export type McpServerPatch = { [K in keyof McpServerConfig]?: McpServerConfig[K] | null };

export interface McpToolInfo {
  name: string;
  description?: string;
  inputSchema?: unknown;
}

export interface McpServerStatus {
  id: string;
  name: string;
  connected: boolean;
  tools: McpToolInfo[];
  lastCheck: string;
  error?: string;
}

export interface McpOverview {
  servers: McpServerConfig[];
  status: McpServerStatus[];
}

export interface McpCallRequest {
  /** The connector's id. */
  id: string;
  tool: string;
  args?: unknown;
}

export type McpCallResult = { ok: true; result?: unknown } | { ok: false; error: string };

export interface McpMarketInstallRequest extends McpServerPatch {
  slug?: string;
}

export interface McpPreset {
  key: string;
  slug: string;
  name: string;
  label: string;
  transport: McpTransport;
  command?: string;
  args?: string[];
  url?: string;
}
