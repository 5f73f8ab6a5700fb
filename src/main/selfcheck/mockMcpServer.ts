// An MCP server of its own process: the self-check starts it as the creator's connectors are started.
import { createInterface } from "node:readline";
import { isRecord } from "../../shared/isRecord.ts";

const TOOLS = [
  { name: "echo", description: "原样返回文字", inputSchema: { type: "object" } },
  { name: "time", description: "现在的时间", inputSchema: { type: "object" } },
];

/**
 * Methods other than the two named here are treated as a tool call.
 */
function resultOf(method: unknown, params: unknown): object {
  if (method === "initialize") {
    return {
      protocolVersion: "2024-11-05",
      capabilities: { tools: {} },
      serverInfo: { name: "inkwren-selfcheck", version: "1.0.0" },
    };
  }
  if (method === "tools/list") return { tools: TOOLS };
  const { name, arguments: args } = isRecord(params) ? params : {};
  // Whatever is not an echo with a record of arguments gets the current time, an unknown tool name
  // included.
  const text = name === "echo" && isRecord(args) ? String(args.text) : new Date().toISOString();
  return { content: [{ type: "text", text }] };
}

createInterface({ input: process.stdin }).on("line", (line) => {
  const { id, method, params } = JSON.parse(line);
  // A message without an id is a notification, which JSON-RPC leaves unanswered.
  if (id === undefined) return;
  // Standard output carries the protocol, one message per line, so nothing else may be printed
  // there.
  console.log(JSON.stringify({ jsonrpc: "2.0", id, result: resultOf(method, params) }));
});
