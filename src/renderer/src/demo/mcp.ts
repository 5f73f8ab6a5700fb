import type { BridgeApi } from "../../../shared/contract.ts";
import { now } from "./frame/time.ts";

const none = async () => [];

const UNSUPPORTED = "浏览器预览模式不支持 MCP 连接";
const refuse = async () => {
  throw new Error(UNSUPPORTED);
};

export const mcp: BridgeApi["mcp"] = {
  list: async () => ({ servers: [], status: [] }),
  add: refuse,
  update: none,
  remove: none,
  installMarket: refuse,
  tools: none,
  test: async (id) => ({
    id,
    name: "（浏览器预览）",
    connected: false,
    tools: [],
    error: UNSUPPORTED,
    lastCheck: now(),
  }),
  call: async () => ({ ok: false, error: "浏览器预览模式不支持" }),
};
