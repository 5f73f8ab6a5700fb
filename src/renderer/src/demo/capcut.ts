import { CAPCUT_DOCS, CAPCUT_DRAFT_SERVICE } from "../../../shared/brand.ts";
import type { BridgeApi } from "../../../shared/contract.ts";
import { openTab } from "./frame/openTab.ts";
import { now } from "./frame/time.ts";

const baseUrl = CAPCUT_DRAFT_SERVICE;
const none = async () => [];
const openDocs = async () => openTab(CAPCUT_DOCS);

export const capcut: BridgeApi["capcut"] = {
  status: async () => ({ configured: true, baseUrl }),
  list: none,
  create: async (request) => ({
    id: `cc-${Date.now()}`,
    name: request?.name ?? "示例草稿",
    createdAt: now(),
    status: "draft",
    baseUrl,
  }),
  remove: none,
  open: openDocs,
  openDocs,
};
