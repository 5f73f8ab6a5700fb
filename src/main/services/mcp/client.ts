/*
 * Asks a connector's server for its tools, or has it run one. Each operation finds the connector
 * by id in the registry's current list and sends its request through callRpc, which picks the
 * connection. Failures come out differently: listing throws them, testing turns them into a
 * status, and calling into an answer with ok false.
 */
import { messageOf } from "../../../shared/messageOf.ts";
import type {
  McpCallRequest,
  McpCallResult,
  McpServerConfig,
  McpServerStatus,
  McpToolInfo,
} from "../../../shared/types/mcp.ts";
import { asRecord, recordsIn } from "../../base/asRecord.ts";
import { text } from "../../base/rightFields.ts";
import { callRpc } from "./connections.ts";
import { listMcpServers } from "./registry.ts";

function findServer(id: string): McpServerConfig {
  const config = listMcpServers().find((server) => server.id === id);
  if (!config) throw new Error("连接器不存在");
  return config;
}

/** A server that doesn't answer is an answer too. */
export async function testMcpServer(id: string): Promise<McpServerStatus> {
  // Stands outside the try, so an unknown id rejects, while a connector that is switched off comes
  // back as connected false.
  const { name } = findServer(id);
  const status = { id, name, lastCheck: new Date().toISOString() };
  try {
    return { ...status, connected: true, tools: await listMcpTools(id) };
  } catch (error) {
    return { ...status, connected: false, tools: [], error: messageOf(error) };
  }
}

export async function listMcpTools(id: string): Promise<McpToolInfo[]> {
  const config = findServer(id);
  if (!config.enabled) throw new Error("连接器已停用");
  const result = await callRpc(config, "tools/list", {});
  return recordsIn(asRecord(result).tools).map(({ name, description, inputSchema }) => ({
    name: text(name) ?? "",
    description: text(description),
    inputSchema,
  }));
}

/** Every failure is an answer. A connector that is switched off can be called all the same. */
export async function callMcpTool({ id, tool, args }: McpCallRequest): Promise<McpCallResult> {
  try {
    const params = { name: tool, arguments: args ?? {} };
    // The lookup and the await both belong inside the try: an unknown id or a rejected request
    // then becomes ok false.
    return { ok: true, result: await callRpc(findServer(id), "tools/call", params) };
  } catch (error) {
    return { ok: false, error: messageOf(error) };
  }
}
