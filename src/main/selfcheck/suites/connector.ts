import { fileURLToPath } from "node:url";
import { callMcpTool, testMcpServer } from "../../services/mcp/client.ts";
import { addMcpServer, removeMcpServer } from "../../services/mcp/registry.ts";
import { check } from "../check.ts";

/** Beside the built program; a mode of the program itself would inherit the wish for a self-check. */
const SERVER = fileURLToPath(new URL("./mockMcpServer.js", import.meta.url));

/** A connector whose server is a process of its own. */
export async function connectorChecks(): Promise<void> {
  const servers = addMcpServer({
    name: "冒烟 MCP",
    transport: "stdio",
    // A command stands in the shell's line as it was typed.
    command: `"${process.execPath}"`,
    args: [SERVER],
  });
  const id = servers.at(-1)?.id ?? "";
  const { connected, tools, error } = await testMcpServer(id);
  const names = tools.map(({ name }) => name).join("/");
  check(
    "mcp.test",
    connected && tools.length >= 2,
    `连接=${connected} 工具=${names}${error ? ` ${error}` : ""}`,
  );
  const call = await callMcpTool({ id, tool: "echo", args: { text: "inkwren" } });
  const isEcho = call.ok && JSON.stringify(call.result ?? "").includes("inkwren");
  check("mcp.call", isEcho, call.ok ? "已返回结果" : call.error);
  check(
    "mcp.remove",
    removeMcpServer(id).every((server) => server.id !== id),
  );
}
