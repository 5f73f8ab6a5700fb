import type { BridgeApi } from "../../../shared/contract.ts";
import { now } from "./frame/time.ts";

const none = async () => [];

export const mcp: BridgeApi["mcp"] = {
  list: async () => ({ servers: [], status: [] }),
  add: none,
  update: none,
  remove: none,
  installMarket: none,
  tools: none,
  test: async (id) => ({
    id,
    name: "（浏览器预览）",
    connected: false,
    tools: [],
    error: "浏览器预览模式不支持 MCP 连接",
    lastCheck: now(),
  }),
  call: async () => ({ ok: false, error: "浏览器预览模式不支持" }),
};
