import { join } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import type {
  McpMarketInstallRequest,
  McpOverview,
  McpServerConfig,
  McpServerPatch,
} from "../../../shared/types/mcp.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { storeFile } from "../../base/files.ts";
import { runState } from "../../base/runState.ts";
import { disconnectMcpServer } from "./connections.ts";
import { openHeaders, type SealedHeaders, sealHeaders } from "./sealedHeaders.ts";

interface KeptServer {
  config: McpServerConfig;
  sealed: SealedHeaders;
}

interface RegistryFile {
  servers: unknown[];
}

const state = runState(() => ({
  servers: null as KeptServer[] | null,
  file: storeFile(() => join(getDataDir(), "mcp.json"), isRegistryFile, "[mcp] 写入失败:"),
}));

function isRegistryFile(value: unknown): value is RegistryFile {
  return isRecord(value) && Array.isArray(value.servers);
}

function load(): KeptServer[] {
  const memory = state();
  memory.servers ??= (memory.file.read()?.servers ?? []).filter(isRecord).map(openHeaders);
  return memory.servers;
}

function save(servers: KeptServer[]): McpServerConfig[] {
  const memory = state();
  const written = servers.map(({ config, sealed }) => sealHeaders(config, sealed));
  memory.servers = servers.map(({ config }, place) => ({
    config,
    sealed: written[place]?.sealed ?? {},
  }));
  memory.file.write({ servers: written.map(({ record }) => record) });
  return listMcpServers();
}

export function listMcpServers(): McpServerConfig[] {
  return load().map(({ config }) => config);
}

export function addMcpServer(input: McpServerPatch = {}): McpServerConfig[] {
  const { id, name, transport, command, args, url, headers, enabled, source, marketSlug } = input;
  const config = withoutEmptyFields({
    id: id || `mcp-${Date.now().toString(36)}-${randomCharacters(4)}`,
    name: name?.trim() || "未命名连接器",
    transport: transport === "http" ? "http" : "stdio",
    command,
    args: args ?? [],
    url,
    headers,
    enabled: enabled !== false,
    source: source === "market" ? "market" : "local",
    marketSlug,
    installedAt: input.installedAt ?? new Date().toISOString(),
  });
  return save([...load(), { config, sealed: {} }]);
}

/** The server is started anew at its next use, whatever was changed. */
export function updateMcpServer(id: string, patch: McpServerPatch = {}): McpServerConfig[] {
  const place = load().findIndex(({ config }) => config.id === id);
  if (place < 0) return listMcpServers();
  const servers = save(
    load().map((server, index) =>
      index === place
        ? { ...server, config: withoutEmptyFields({ ...server.config, ...patch, id }) }
        : server,
    ),
  );
  disconnectMcpServer(id);
  return servers;
}

export function removeMcpServer(id: string): McpServerConfig[] {
  disconnectMcpServer(id);
  return save(load().filter(({ config }) => config.id !== id));
}

export function installMarketMcp(request: McpMarketInstallRequest = {}): McpServerConfig[] {
  const marketSlug = request.slug ?? request.marketSlug;
  return addMcpServer({ ...request, source: "market", marketSlug });
}

/** Starts nothing: what a connector's last test found is the page's own knowledge. */
export function mcpOverview(): McpOverview {
  const servers = listMcpServers();
  const lastCheck = new Date().toISOString();
  const status = servers.map(({ id, name }) => ({
    id,
    name,
    connected: false,
    tools: [],
    lastCheck,
  }));
  return { servers, status };
}

/** Null and undefined stand for a field that is to be cleared. */
function withoutEmptyFields(config: McpServerPatch): McpServerConfig {
  const given = Object.entries(config).filter(([, value]) => value != null);
  return Object.fromEntries(given) as unknown as McpServerConfig;
}
