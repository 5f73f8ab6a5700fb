import type { McpServerConfig } from "../../../shared/types/mcp.ts";
import { onQuit } from "../../base/quit.ts";
import { runState } from "../../base/runState.ts";
import { connectHttp, type HttpConnection } from "./httpConnection.ts";
import { type StdioConnection, startStdioServer } from "./stdioConnection.ts";

const state = runState(() => ({
  /** By connector id. */
  http: new Map<string, HttpConnection>(),
  stdio: new Map<string, StdioConnection>(),
  /** Every server that still runs, those of removed connectors included. */
  servers: new Set<StdioConnection>(),
}));

export function endServersAtQuit(): void {
  onQuit(async () => {
    await Promise.all([...state().servers].map((server) => server.end()));
  });
}

/** Sends one request to a connector's server and answers its result. */
export async function callRpc(
  config: McpServerConfig,
  method: string,
  params: unknown,
): Promise<unknown> {
  const connection = config.transport === "http" ? http(config) : stdio(config);
  return connection.call(method, params);
}

/** What waits for a server process fails; a request over HTTP runs to its end. */
export function disconnectMcpServer(id: string): void {
  const { http, stdio } = state();
  http.delete(id);
  void stdio.get(id)?.end();
  stdio.delete(id);
}

function http(config: McpServerConfig): HttpConnection {
  const connections = state().http;
  const connection = connections.get(config.id) ?? connectHttp(config);
  connections.set(config.id, connection);
  return connection;
}

function stdio(config: McpServerConfig): StdioConnection {
  const { stdio: connections, servers } = state();
  const known = connections.get(config.id);
  if (known?.isRunning()) return known;
  const started = startStdioServer(config, () => {
    servers.delete(started);
    // A newer one stays.
    if (connections.get(config.id) === started) connections.delete(config.id);
  });
  servers.add(started);
  connections.set(config.id, started);
  return started;
}
