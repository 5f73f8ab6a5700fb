import {
  flag,
  id,
  list,
  named,
  oneOf,
  optional,
  record,
  type TypeOf,
  text,
  time,
} from "../shape.ts";

const mcpTransport = oneOf(["stdio", "http"], ({ record }) => (record.url ? "http" : "stdio"));
export type McpTransport = TypeOf<typeof mcpTransport>;

export const mcpServerConfig = record({
  id: id(),
  name: text("未命名连接器"),
  transport: mcpTransport,
  command: optional(text()),
  args: list(text()),
  url: optional(text()),
  headers: optional(named(text())),
  enabled: flag(true),
  source: oneOf(["local", "market"], "local"),
  marketSlug: optional(text()),
  installedAt: time(),
});
export interface McpServerConfig extends TypeOf<typeof mcpServerConfig> {}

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
