/*
 * Ties the operations named under "mcp" to the functions that carry them out, and arranges for the
 * server processes still running to be ended at quit.
 */
import { handle } from "../../base/handlers.ts";
import { callMcpTool, listMcpTools, testMcpServer } from "./client.ts";
import { endServersAtQuit } from "./connections.ts";
import {
  addMcpServer,
  installMarketMcp,
  mcpOverview,
  removeMcpServer,
  updateMcpServer,
} from "./registry.ts";

export function registerMcpIpc(): void {
  handle("mcp", {
    list: mcpOverview,
    add: addMcpServer,
    update: updateMcpServer,
    remove: removeMcpServer,
    test: testMcpServer,
    tools: listMcpTools,
    call: callMcpTool,
    installMarket: installMarketMcp,
  });
  endServersAtQuit();
}
