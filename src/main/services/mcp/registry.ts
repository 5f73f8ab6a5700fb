/*
 * Keeps the list of connectors in mcp.json and answers it, in plain text, after each change. Every
 * change goes through save, which seals header values anew only where they differ from those last
 * opened or sealed. Updating or removing a connector also drops its connection, so that the next
 * call starts from the saved settings.
 */
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import { list, record } from "../../../shared/shape.ts";
import {
  type McpMarketInstallRequest,
  type McpOverview,
  type McpServerConfig,
  type McpServerPatch,
  mcpServerConfig,
} from "../../../shared/types/mcp.ts";
import { createStore } from "../../base/store.ts";
import { disconnectMcpServer } from "./connections.ts";
import { openHeaders, type SealedHeaders, sealHeaders } from "./sealedHeaders.ts";

interface ServerEntry {
  config: McpServerConfig;
  /**
   * Travels with the config so that a value that can't be opened now still keeps its sealed text.
   */
  sealed: SealedHeaders;
}

const store = createStore({
  name: "mcp.json",
  title: "连接器",
  // What a header was sealed to lies beside it.
  shape: record({ servers: list(mcpServerConfig) }),
  open: (stored) => ({
    ...stored,
    servers: (stored?.servers ?? []).map((server): ServerEntry => openHeaders(server)),
  }),
  // Only the record goes to the file; the plain header values stay in the entries in memory.
  close: ({ servers, ...others }) => ({
    ...others,
    servers: servers.map(({ config, sealed }) => sealHeaders(config, sealed).record),
  }),
  secretFields: ["headers"],
});

/**
 * Sealing already happens here, so that the entries in memory hold the fresh sealed text and
 * closing the store can reuse it for unchanged values.
 */
function save(change: (servers: ServerEntry[]) => ServerEntry[]): McpServerConfig[] {
  store.change("fail", (file) => ({
    ...file,
    servers: change(file.servers).map(({ config, sealed }) => ({
      config,
      sealed: sealHeaders(config, sealed).sealed,
    })),
  }));
  return listMcpServers();
}

export function listMcpServers(): McpServerConfig[] {
  return store.get().servers.map(({ config }) => config);
}

export function addMcpServer(input: McpServerPatch = {}): McpServerConfig[] {
  const { id, name, transport, command, args, url, headers, enabled, source, marketSlug } = input;
  // An empty id is replaced as well as a missing one. Any transport but "http" becomes "stdio", so
  // "sse" does too, and only an explicit false switches the connector off.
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
  return save((servers) => [...servers, { config, sealed: {} }]);
}

/** The server is started anew at its next use, whatever was changed. */
export function updateMcpServer(id: string, patch: McpServerPatch = {}): McpServerConfig[] {
  // An unknown id changes nothing: no save, no disconnect, just the current list.
  if (!store.get().servers.some(({ config }) => config.id === id)) return listMcpServers();
  // The id comes after the patch, so a patch can't change it. Fields the patch leaves out stay,
  // and those it sets to null go: { command: null } removes the command but keeps args.
  const saved = save((servers) =>
    servers.map((server) =>
      server.config.id === id
        ? { ...server, config: withoutEmptyFields({ ...server.config, ...patch, id }) }
        : server,
    ),
  );
  // An open connection holds the config it was made with; left in place, it would go on using the
  // old address or command.
  disconnectMcpServer(id);
  return saved;
}

export function removeMcpServer(id: string): McpServerConfig[] {
  const servers = save((others) => others.filter(({ config }) => config.id !== id));
  disconnectMcpServer(id);
  return servers;
}

export function installMarketMcp(request: McpMarketInstallRequest = {}): McpServerConfig[] {
  // The slug wins if both are given. It isn't stored under its own name, since addMcpServer picks
  // the fields it knows.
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
  // Only null and undefined are dropped; false, an empty string and an empty list are values and
  // stay.
  const given = Object.entries(config).filter(([, value]) => value != null);
  return Object.fromEntries(given) as unknown as McpServerConfig;
}
